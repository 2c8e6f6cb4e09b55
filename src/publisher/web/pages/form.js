// What was refused is typed anew, as after Tab. The caret would stand before it.
addEventListener("DOMContentLoaded", () => document.querySelector("[autofocus]")?.select?.());

// A slip in a password can be seen before it counts. To a screen reader the button is a check box, which tells
// its state.
for (const field of document.querySelectorAll("[type=password]")) {
  field.insertAdjacentHTML("afterend", `<button type="button" class="reveal" role="checkbox" aria-checked="false"
    aria-label="Show password">Show</button>`);
  const button = field.nextElementSibling;
  button.addEventListener("click", () => {
    const isShown = field.type === "text";
    field.type = isShown ? "password" : "text";
    button.ariaChecked = !isShown;
  });
}

// A name that was typed is still there after a look at another form. It goes with the window.
for (const field of document.querySelectorAll("[autocomplete=username], [autocomplete$=-name]")) {
  field.value ||= sessionStorage.getItem(field.name) ?? "";
  field.addEventListener("input", () => sessionStorage.setItem(field.name, field.value));
}

// The second press of a slow double click falls on the page that the first has opened, and would answer it unread.
const slowestSecondClick = 1000;
const begin = performance.now();
addEventListener("click", (event) => {
  const isByMouse = event.detail > 0;
  if (isByMouse && event.timeStamp - begin < slowestSecondClick) event.preventDefault();
});
