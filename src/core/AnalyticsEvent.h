/*
 * Lists the usage events and the crash breadcrumbs as two enums whose member names are themselves
 * the text that is reported. Qt's meta-object system records those names at build time, rawValue
 * turns a member into its name, and the two lookup functions turn a name back into a member.
 * Adding a member here is therefore enough to make it both reportable and findable. Renaming one
 * changes what is reported and makes the old name unknown to the lookup.
 */
#pragma once

#include <QObject>

#include <optional>

/// The closed catalogues of what may be reported. A member is sent under its own name.
namespace analytics {
// Gives the namespace a meta-object in which the enums below are registered. Without it, Q_ENUM_NS
// has nothing to attach to.
Q_NAMESPACE

enum class Event {
    // Sign-in
    signin_create_account,
    signin_help_show,
    signin_help_yes_link,
    signin_help_no_link,
    signin_help_forgot_password,
    signin_forgot_password,
    signin_help_contact_support,
    terms_of_use_declined,

    // Library and titles
    show_book_expire,
    book_show_three_dot_menu,
    book_download_error,
    book_download_avg_speed,
    library_show_list_view,
    library_show_grid_view,
    book_delete,
    library_show_filter_menu,
    library_show_sort_menu,
    library_show_options,
    library_filter,
    library_sort,
    library_help_how_to,
    explore_library,
    view_all_title,
    book_info,
    a11y_claims,
    whats_new,
    collections_show,
    collections_select,

    // Main menu and account
    main_menu_open,
    main_menu_sign_out,
    main_menu_how_to,
    main_menu_about,
    main_menu_rate_app,
    main_menu_support_contact,
    main_menu_support_articles,
    main_menu_sync_books,
    main_menu_highlighters,
    main_menu_sharing,
    main_menu_my_account,
    main_menu_delete_account,
    user_sign_out,
    user_sign_in,
    explore_menu,

    // Search
    search_open,
    search_perform,
    search_scope_library,
    search_scope_book,
    search_scope_book_contents,
    search_scope_book_contents_navigate,
    search_scope_book_figures,
    search_scope_book_figures_navigate,
    search_scope_book_workbook,
    search_scope_book_workbook_navigate,
    search_scope_book_recent_search,
    // Capitals count in the lookup: "search_scope_book_toc" does not find this member.
    search_scope_book_TOC,

    // Reader
    book_view_memory_warning,
    dash_scroll_mode,
    toc_show,
    notebook_show,
    figures_show,
    flashcards_show,
    more_show,
    scrubber_change,
    font_decrease,
    font_increase,
    fit_to_screen,
    bookmark_add,
    page_load_limit_exceeded,
    page_load_avg_speed,
    book_goto_page,
    bookmark_select,
    highlight_make,
    note_make,
    dictionary_lookup,
    selection_copy,
    highlight_copy,

    // Read aloud
    tts_speed,
    tts_play,
    tts_pause,
    tts_stop,
    tts_recenter,
    tts_play_from_location,
    tts_play_next_page,
    tts_device_utterance_finished,
    tts_cloud_utterance_finished,
    tts_cloud_utterance_synthesized,

    // Content settings
    CC_Reset,
    // The mixed case of this group is part of the names, so bringing it in line with the other
    // members would change what is reported.
    CC_Open,
    CC_Selected,
    CC_size,
    CC_font,
    CC_mode,
    CC_height,
    CC_margin,

    // Notebook, figures and contents
    notebook_select,
    notebook_edit,
    notebook_gotobook,
    notebook_filter,
    figures_select,
    figures_gotobook,
    toc_select,
    toc_gotobook,
    toc_navigate,
    toc_expand,
    toc_collapse,

    // Review mode and prompts
    reviewmode_opened,
    reviewmode_started,
    reviewmode_completed,
    reviewmode_abandoned,
    review_prompt_request,
    outcome_reported,

    // Flashcards
    flashcards_deck_create,
    flashcards_card_create,
    flashcards_frontback_toggle,
    flashcards_create_keyboard,
    flashcards_goto_reader,
    flashcards_edit_card,
    flashcards_filter_all,
    flashcards_filter_weak,
    flashcards_deck,
    flashcards_study,
    flashcards_flipcard,
    flashcards_image_keyboard,
    flashcards_add_image,
    flashcards_image_reader,
    flashcards_deck_reader,
    flashcards_deckcreate_reader,

    // Highlighters
    highlight_color_change,
    highlight_fast,
    highlight_delete,
    highlighter_settings,
    highlighter_add,
    highlighter_edit_name,
    highlighter_manage_delete,

    // Survey and page layout
    show_survey,
    cscroll_on,
    cscroll_off,
    jump_previous,
    jump_next,
    facing_pages_on,
    facing_pages_off,
    arrow_L,
    arrow_R,
    page_vertical,
    page_horizontal,
    vertical_scroll_view_mode,
    horizontal_chapter_swipe_view_mode,
    paginated_view_mode,

    // Markup
    markupEnabled,
    // The markup names are partly in camel case, and they too have to stay as they are spelled:
    // "markup_tool_changed" is not found.
    markupToolChanged,
    markupUndo,
    markupRedo,
    // The group headings only serve the reader. A member can move to another group without effect
    // on its name, which is all that the conversions return or accept.
    firestore_insufficient_permissions_error,
    markup_stats_for_reader_session,

    // Reader menu
    reader_how_to_guide,
    reader_feedback,
    reader_myaccount,
    reader_annotation_metrics,

    // Data and errors
    legacy_data_migration,
    legacy_data_migration_error,
    activityservice_error,
    note_sync_error,
    note_sync_data_loss,
    note_sync_bad_data,
    access_control_error,
    app_exception,

    // Application
    app_version,
    os_version,
    // The level is part of the name, so each of the three levels is an event of its own and needs
    // no parameter to be told apart.
    app_memory_pressure_warning,
    app_memory_pressure_critical,
    app_memory_pressure_normal,
};
// Registers the names of the enum, which QMetaEnum::fromType needs. The numbers are implicit and
// shift when a member is inserted, so only names are fit to be stored or sent.
Q_ENUM_NS(Event)

enum class Breadcrumb {
    // Breadcrumbs go to logCrashMessage, events to logEvent. As these are scoped enums, the
    // compiler rejects a member of one where the other is expected.
    app_will_resign_active,
    app_did_become_active,
    app_did_receive_memory_warning,
    reader_present_scrolling_content_guide,
    reader_dismiss_scrolling_content_guide,
    reader_present_toolbars,
    reader_hide_toolbars,
    reader_ui_expanding_tablet,
    reader_ui_collapsing_phone,
    reader_prepare_for_popover_presentation_reader_options,
    reader_prepare_for_popover_presentation_define_lookup,
    reader_prepare_for_popover_presentation_content_controls,
    reader_prepare_for_popover_presentation_content_controls_tooltip,
    reader_prepare_for_popover_presentation_flashcard_deck_chooser,
    reader_present_markup_ui,
    reader_dismiss_markup_ui,
    firestore_write_batch_failure,
    firestore_write_batch_success,
    reader_markup_page_updated,
    markup_cache_setup_for_new_book,
    // Success and failure are separate members, so the name alone tells the outcome. Further text
    // can go along through logCrashMessageWithDetail.
    markup_cache_unable_to_setup_for_new_book,
    markup_cache_setup_for_new_user,
    markup_cache_unable_to_setup_for_new_user,
    markup_cache_unable_to_write_and_clear_cache,
    markup_cache_write_and_clear_cache_successful,
};
// Each enum needs its own registration. The one for Event does not cover this one.
Q_ENUM_NS(Breadcrumb)

} // namespace analytics

using AnalyticsEvent = analytics::Event;
using CrashLogMessage = analytics::Breadcrumb;

// The type of the argument picks the overload. A number cast to the enum that matches no member
// gives a null string.
QString rawValue(AnalyticsEvent event);
QString rawValue(CrashLogMessage message);

/// The name must match exactly.
std::optional<AnalyticsEvent> analyticsEventNamed(const QString& name);
// The two lookups take the same argument and differ only in what they return, which C++ does not
// allow for overloads, hence the separate names.
std::optional<CrashLogMessage> crashLogMessageNamed(const QString& name);
