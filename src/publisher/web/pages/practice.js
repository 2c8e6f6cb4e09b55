// A button with data-call asks that of the reader whose panel shows this page.
addEventListener("click", ({ target }) => {
  const { call, cfi } = target.closest("[data-call]")?.dataset ?? {};
  if (call) window.LXT?.[call](cfi);
});
