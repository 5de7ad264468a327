// Files that the editor doesn't open: the browser shows them, or they are saved to the computer.
import { leafOf } from '#shared/files/drive-path.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';

/** Browsers know how to show pictures, sounds and texts. */
export function openAsItIs(path: string): void {
  window.open(apiResourceUrl(mediaRawUrl(path)), '_blank', 'noopener');
}

export function saveToComputer(path: string): void {
  const link = document.createElement('a');
  link.href = apiResourceUrl(mediaRawUrl(path));
  link.download = leafOf(path);
  link.click();
}
