// The requests that wait in Vyr's panel, by what each is about.
import {
  forgetRequestAt,
  keepMaterialsAt,
  keepRequestAt,
  materialsAt,
  requestAt,
} from '../../../create/composer/panel-requests.ts';
import type { AiFolderRequest } from '../create-panel.ts';

export const unsentRequest = (about: AiFolderRequest): string => requestAt(placeOf(about));

export const keepRequest = (about: AiFolderRequest, text: string): void => keepRequestAt(placeOf(about), text);

/** Unless the person has begun another one meanwhile. */
export const forgetRequest = (about: AiFolderRequest, sent: string): void =>
  forgetRequestAt(placeOf(about), sent);

export const unsentMaterials = (about: AiFolderRequest): readonly string[] => materialsAt(placeOf(about));

export const keepMaterials = (about: AiFolderRequest, ids: readonly string[]): void =>
  keepMaterialsAt(placeOf(about), ids);

function placeOf({ folderPath, focusFile, changesFolder }: AiFolderRequest): string {
  return focusFile ? `file:${focusFile.path}` : `${changesFolder ? 'folder' : 'new'}:${folderPath}`;
}
