// A file of the drive goes to the person's downloads.
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { downloadNameFor } from '../model/page-names.ts';

export function saveToComputer(path: string): void {
  const link = document.createElement('a');
  link.href = apiResourceUrl(mediaRawUrl(path));
  link.download = downloadNameFor(path, translateStandalone);
  link.click();
}
