import { isInside } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';

/** Beside the page, or in a folder there. At a workspace's top, where everything is below, only in "media". */
export function liesAround(page: string, file: string): boolean {
  const folder = parentRel(page);
  return folder ? isInside(file, folder) : parentRel(file) === '' || isInside(file, 'media');
}
