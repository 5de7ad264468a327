import { FOLDERS_KEY } from '../../teammate/demo/moving/folders-key.ts';

/** What the demo has left in the browser goes. All of it belongs to the demo's own origin. */
export async function forgetDemo({ keepsFolders }: { keepsFolders: boolean }): Promise<void> {
  const folders = keepsFolders ? sessionStorage.getItem(FOLDERS_KEY) : null;
  localStorage.clear();
  sessionStorage.clear();
  if (folders !== null) sessionStorage.setItem(FOLDERS_KEY, folders);
  const databases = await indexedDB.databases().catch(() => []);
  for (const { name } of databases) if (name) indexedDB.deleteDatabase(name);
}
