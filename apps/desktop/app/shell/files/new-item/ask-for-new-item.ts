// The door to the dialog for a new page or folder.

import { openOverlay } from '../../../core/overlays/open-overlays.ts';
import { openSearch } from '../../../editor/view/typed-after-enter.ts';
import { guardCreate } from '../../session/guests/guard-create.ts';

export interface NewItemRequest {
  /** "folder" for a folder, anything else for a page. */
  type: string;
  targetFolder: string;
  initialName?: string;
}

/** A guest who has made their page is asked for an account first; folders are free. */
export function askForNewItem(request: NewItemRequest): void {
  // Its name may be typed before the dialog is there.
  const open = (targetFolder: string) =>
    void openSearch(() => openOverlay('newItem', { ...request, targetFolder }));
  if (request.type === 'folder') open(request.targetFolder);
  else guardCreate((placeNow) => open(placeNow(request.targetFolder)), 'new-item');
}
