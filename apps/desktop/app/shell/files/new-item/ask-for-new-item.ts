// The door to the dialog for a new page or folder.

import { openOverlay } from '../../../core/overlays/open-overlays.ts';
import { guardCreate } from '../../session/guests/guard-create.ts';

export interface NewItemRequest {
  /** "folder" for a folder, anything else for a page. */
  type: string;
  targetFolder: string;
  initialName?: string;
}

/** A guest who has made their page is asked for an account first; folders are free. */
export function askForNewItem(request: NewItemRequest): void {
  const open = (targetFolder: string) => openOverlay('newItem', { ...request, targetFolder });
  if (request.type === 'folder') open(request.targetFolder);
  else guardCreate((placeNow) => open(placeNow(request.targetFolder)), 'new-item');
}
