/** The last name in a folder's path; empty for none. */
export function leafOf(folder: string): string {
  return folder.split(/[\\/]/).filter(Boolean).at(-1) ?? '';
}
