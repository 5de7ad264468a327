// A file of the drive goes to the person's downloads.
import { leafOf } from '#shared/files/drive-path.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';

export function saveToComputer(path: string): void {
  const link = document.createElement('a');
  link.href = apiResourceUrl(mediaRawUrl(path));
  link.download = leafOf(path);
  link.click();
}
