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
  const open = () => openOverlay('newItem', request);
  if (request.type === 'folder') open();
  else guardCreate(open, 'new-item');
}
