// What a page is called where it stands among others: its name, and the folders around it.

export interface PageLabel {
  name: string;
  folder: string;
}

/** `path` is relative to the workspace or folder. A main page has the name of the folder that it stands for. */
export function pageLabel(path: string): PageLabel {
  const folders = path.split('/').filter(Boolean);
  const file = (folders.pop() ?? '').replace(/\.html?$/i, '');
  const name = /^index$/i.test(file) ? (folders.pop() ?? file) : file;
  return { name, folder: folders.join(' / ') };
}
