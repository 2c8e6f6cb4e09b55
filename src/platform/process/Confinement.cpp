/*
 * Lets a worker give up, step by step and for good, what it does not need, and then answer its
 * owner's requests until the channel fails. The order in `confine` matters: `limitMemory` opens
 * files under /proc, so it comes before `limitFiles`, and the system call filter comes last,
 * because it forbids calls that the other steps are made of. A step that `require` finds undone
 * ends the worker.
 */
#include "platform/process/Confinement.h"

#include "platform/process/ProcessError.h"

#include <QFileInfo>

#include <csignal>
#include <fcntl.h>
#include <linux/landlock.h>
#include <poll.h>
#include <sched.h>
#include <seccomp.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

/// Read by the address sanitizer, whose leak check and usual store of freed memory don't fit in here.
extern "C" const char* __asan_default_options()
{
    return "detect_leaks=0:quarantine_size_mb=8:allocator_may_return_null=1";
}

namespace {

void require(bool isDone, const char* step)
{
    if (isDone)
        return;
    qCritical("A worker could not %s: %s", step, qPrintable(qt_error_string()));
    ::_exit(EXIT_FAILURE);
}

void dieWithOwner()
{
    require(::prctl(PR_SET_PDEATHSIG, SIGKILL) == 0, "tie itself to its owner");
    if (pollfd channel{.fd = Channel::inheritedDescriptor};
        ::poll(&channel, 1, 0) > 0 && (channel.revents & POLLHUP))
        ::_exit(EXIT_SUCCESS); // it went before the tie was made
}

qint64 dataBytesInUse()
{
    // Counted from 0. The sizes are in pages: 300 pages of 4096 bytes make 1228800 bytes.
    constexpr int dataColumn = 5;
    QFile pages("/proc/self/statm");
    return pages.open(QFile::ReadOnly)
               ? pages.readAll().split(' ').value(dataColumn).toLongLong() * ::getpagesize()
               : 0;
}

void limitMemory(qint64 bytes)
{
    // Not the address space, of which allocators and sanitizers reserve far more than they use.
    rlimit data{};
    ::getrlimit(RLIMIT_DATA, &data);
    // The allowance comes on top of what is in use: 20 MiB in use and 100 MiB allowed give 120
    // MiB, unless the hard limit was already lower. The hard limit goes down too, so that an
    // ordinary process can't raise the soft one again.
    data.rlim_cur = data.rlim_max = std::min(data.rlim_max, rlim_t(dataBytesInUse() + bytes));
    const rlimit none{};
    require(::setrlimit(RLIMIT_DATA, &data) == 0 && ::setrlimit(RLIMIT_CORE, &none) == 0, "limit its memory");

    // When the machine runs short, a worker is the first to go.
    if (QFile score("/proc/self/oom_score_adj"); score.open(QFile::WriteOnly))
        score.write("1000");
}

void limitFiles(const QStringList& readablePaths)
{
    // All the bits up to and including MAKE_SYM. An access that is handled is denied unless a rule
    // below grants it.
    constexpr quint64 everyAccess = (LANDLOCK_ACCESS_FS_MAKE_SYM << 1) - 1;
    const landlock_ruleset_attr handled{.handled_access_fs = everyAccess};
    const FileDescriptor rules(int(::syscall(SYS_landlock_create_ruleset, &handled, sizeof handled, 0)));
    if (!rules)
        return;
    for (const QString& path : readablePaths) {
        const FileDescriptor place(::open(QFile::encodeName(path).constData(), O_PATH | O_CLOEXEC));
        // The kernel rejects a rule that grants READ_DIR on something other than a directory.
        const landlock_path_beneath_attr rule{
            .allowed_access =
                LANDLOCK_ACCESS_FS_READ_FILE | (QFileInfo(path).isDir() ? LANDLOCK_ACCESS_FS_READ_DIR : 0),
            .parent_fd = place.number()};
        // A path that can't be opened gets no rule.
        if (place)
            ::syscall(SYS_landlock_add_rule, rules.number(), LANDLOCK_RULE_PATH_BENEATH, &rule, 0);
    }
    require(::syscall(SYS_landlock_restrict_self, rules.number(), 0) == 0, "give up its files");
}

/// Calls that this processor does not have are passed over.
constexpr char harmlessCalls[] =
    "access brk clock_getres clock_gettime clock_gettime64 clock_nanosleep close dup eventfd2 exit "
    "exit_group faccessat faccessat2 fadvise64 fstat fstat64 fstatat64 fstatfs futex futex_time64 "
    "getcwd getdents64 getegid geteuid getgid getpid getppid getrandom getresgid getresuid getrusage "
    "gettid gettimeofday getuid _llseek lseek lstat madvise membarrier mprotect mremap munmap "
    "nanosleep newfstatat pipe2 poll ppoll pread64 read readlink readlinkat readv recvmsg "
    "restart_syscall rseq rt_sigaction rt_sigprocmask rt_sigreturn sched_getaffinity sched_getparam "
    "sched_getscheduler sched_get_priority_max sched_get_priority_min sched_yield sendmsg "
    "set_robust_list sigaltstack stat statfs statx sysinfo time times uname write writev";

void limitSystemCalls()
{
    // What is not allowed below fails with EPERM instead of killing the worker, so a library can
    // carry on without it.
    const std::unique_ptr<void, decltype(&seccomp_release)> filter(seccomp_init(SCMP_ACT_ERRNO(EPERM)),
                                                                   seccomp_release);
    // All conditions of one rule must hold; several rules for the same call are alternatives. A
    // rule that can't be added leaves its call forbidden.
    const auto allow = [&](const char* name, std::initializer_list<scmp_arg_cmp> conditions = {}) {
        seccomp_rule_add_array(filter.get(), SCMP_ACT_ALLOW, seccomp_syscall_resolve_name(name),
                               conditions.size(), conditions.begin());
    };
    const auto equal = [](unsigned argument, scmp_datum_t value) {
        return scmp_arg_cmp{argument, SCMP_CMP_EQ, value};
    };
    const auto masked = [](unsigned argument, scmp_datum_t mask, scmp_datum_t value) {
        return scmp_arg_cmp{argument, SCMP_CMP_MASKED_EQ, mask, value};
    };

    for (const QByteArray& name : QByteArray(harmlessCalls).split(' '))
        allow(name.constData());

    // O_RDONLY is 0, so none of these bits may be set: O_RDONLY | O_CLOEXEC passes, O_WRONLY or
    // O_CREAT does not. The flags are argument 1 of `open`, but 2 of `openat`, which takes a
    // directory first.
    constexpr int writing = O_ACCMODE | O_CREAT | O_TRUNC;
    allow("open", {masked(1, writing, O_RDONLY)});
    allow("openat", {masked(2, writing, O_RDONLY)});
    for (const int command : {F_DUPFD_CLOEXEC, F_GETFD, F_SETFD, F_GETFL})
        allow("fcntl", {equal(1, command)});

    // Shared memory and stacks would not count towards the limit.
    for (const char* name : {"mmap", "mmap2"}) {
        // The first rule admits private mappings; the second also shared ones, if they are of a
        // file and not writable. A font mapped shared for reading passes by the second, while
        // shared anonymous memory fails both.
        allow(name, {masked(3, MAP_SHARED | MAP_GROWSDOWN, 0)});
        allow(name, {masked(3, MAP_ANONYMOUS | MAP_GROWSDOWN, 0), masked(2, PROT_WRITE, 0)});
    }

    // Threads, but no processes. The flags of clone3 can't be seen, and the C library falls back on clone.
    allow("clone", {masked(0, CLONE_THREAD, CLONE_THREAD)});
    // It falls back only on ENOSYS; with the filter's usual EPERM, starting a thread would fail.
    seccomp_rule_add(filter.get(), SCMP_ACT_ERRNO(ENOSYS), SCMP_SYS(clone3), 0);
    allow("prctl", {equal(0, PR_SET_NAME)});
    // With the id 0 for itself and a null pointer for the new limits, it can read its limits but
    // not change them.
    allow("prlimit64", {equal(0, 0), equal(2, 0)});
    allow("tgkill", {equal(0, ::getpid())});

    require(seccomp_load(filter.get()) == 0, "give up its system calls");
}

} // namespace

// To be called while the worker has a single thread: Landlock and the filter bind the calling
// thread and those it starts later, not others that are already running.
void confine(const Confinement& confinement)
{
    dieWithOwner();
    limitMemory(confinement.memoryBytes);
    // Without this the kernel refuses both Landlock's restriction and the filter to an
    // unprivileged process.
    require(::prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0, "give up its privileges");
    limitFiles(confinement.readablePaths);
    limitSystemCalls();
}

int serveRequests(const std::function<void(Channel::Message, Channel&)>& answer)
try {
    // The loop ends only by an exception. A ProcessError is the usual way out, as when the owner
    // closes its end, and so counts as success.
    Channel channel{FileDescriptor(Channel::inheritedDescriptor)};
    for (;;)
        answer(channel.receive(std::numeric_limits<qsizetype>::max()), channel);
} catch (const ProcessError&) {
    return EXIT_SUCCESS;
}
