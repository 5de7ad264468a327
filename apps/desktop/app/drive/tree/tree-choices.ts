// What the person has chosen for the column, kept on this device as far as it lets itself be kept.

const KEYS = {
  width: 'lx_tree_width',
  sort: 'lx_tree_sort',
  /** "1" or "0": whether the column stands beside the drive, and beside an open page or file. */
  drive: 'lx_sidebar_drive',
  page: 'lx_sidebar_page',
} as const;

export function readChoice(name: keyof typeof KEYS): string | null {
  try {
    return localStorage.getItem(KEYS[name]);
  } catch {
    return null;
  }
}

export function keepChoice(name: keyof typeof KEYS, value: string): void {
  try {
    localStorage.setItem(KEYS[name], value);
  } catch {
    // It holds for this window.
  }
}
