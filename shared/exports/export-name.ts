// What an exported file is called: like its page, or like the folder whose main page it is.
import { isMainPageName, leafOf, parentOf } from '../files/drive-path.ts';
import type { ExportFormat } from './export-format.ts';

export function exportName(path: string, format: ExportFormat): string {
  return `${pageName(path)}.${format}`;
}

/** Without an ending. */
export function pageName(path: string): string {
  const leaf = leafOf(path);
  const folder = leafOf(parentOf(path));
  return (isMainPageName(leaf) && folder ? folder : leaf.replace(/\.x?html?$/i, '')) || 'Document';
}
