// A button with data-call asks that of the reader whose panel shows this page.
addEventListener("click", ({ target }) => {
  const { call, cfi } = target.closest("[data-call]")?.dataset ?? {};
  if (call) window.LXT?.[call](cfi);
});

// Choices that have not been checked outlast a look into the book, for which the student may close the panel.
const form = document.querySelector("form");
const draft = "draft " + location.pathname;
if (form) {
  const saved = new URLSearchParams(sessionStorage[draft]);
  for (const input of form.querySelectorAll("label input"))
    input.checked ||= saved.getAll(input.name).includes(input.value);
  form.addEventListener("change", () => {
    sessionStorage[draft] = new URLSearchParams(new FormData(form));
  });
} else delete sessionStorage[draft];
