// A slip in a password can be seen before it counts.
for (const field of document.querySelectorAll("[type=password]")) {
  const button = document.createElement("button");
  Object.assign(button, { type: "button", className: "reveal", textContent: "Show", ariaPressed: false });
  button.setAttribute("aria-label", "Show password");
  button.addEventListener("click", () => {
    const isShown = field.type === "text";
    field.type = isShown ? "password" : "text";
    button.ariaPressed = !isShown;
  });
  field.after(button);
}
