// Test files share one browser: what one of them stores, a language for example, isn't there for the next.
localStorage.clear();
sessionStorage.clear();
for (const cookie of document.cookie.split('; ')) {
  // biome-ignore lint/suspicious/noDocumentCookie: it takes the cookies back that the program itself has set.
  document.cookie = `${cookie.split('=')[0]}=; path=/; max-age=0`;
}
// A request that one file has left unsent would go out in the next.
await Promise.all(
  (await indexedDB.databases()).map(
    ({ name }) =>
      new Promise<void>((done) => {
        const deletion = indexedDB.deleteDatabase(name!);
        deletion.onsuccess = deletion.onerror = deletion.onblocked = () => done();
      }),
  ),
);
