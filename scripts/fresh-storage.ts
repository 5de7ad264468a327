// Test files share one browser: what one of them stores, a language for example, isn't there for the next.
localStorage.clear();
sessionStorage.clear();
for (const cookie of document.cookie.split('; ')) {
  // biome-ignore lint/suspicious/noDocumentCookie: it takes the cookies back that the program itself has set.
  document.cookie = `${cookie.split('=')[0]}=; path=/; max-age=0`;
}
