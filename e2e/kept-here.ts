/** Runs in the page: everything that the device keeps of what was typed there and isn't saved. */
export async function keptHere(): Promise<string> {
  const opening = indexedDB.open('lx-drafts');
  await new Promise((resolve) => opening.addEventListener('success', resolve));
  const asked = opening.result.transaction('pages').objectStore('pages').getAll();
  await new Promise((resolve) => asked.addEventListener('success', resolve));
  opening.result.close();
  return JSON.stringify(asked.result);
}
