// A button with data-call asks that of the reader whose panel shows this page.
addEventListener("click", ({ target }) => {
  const { call, cfi } = target.closest("[data-call]")?.dataset ?? {};
  if (call) window.LXT?.[call](cfi);
});

// Choices that have not been checked outlast the panel and the program. They are sent one after the other, so
// that the last ones stay, and arrive even if the panel is closed meanwhile.
const form = document.querySelector("form");
let sent = Promise.resolve();
form?.addEventListener("change", () => {
  const body = () => new URLSearchParams(new FormData(form));
  const send = () => fetch(form.action + "/draft", { method: "POST", body: body(), keepalive: true });
  sent = sent.then(send, send);
});

// The check waits for choices that are still on their way: kept after it, they would be ticked at the next try.
form?.addEventListener("submit", (event) => {
  event.preventDefault();
  const check = () => form.submit();
  sent.then(check, check);
});
