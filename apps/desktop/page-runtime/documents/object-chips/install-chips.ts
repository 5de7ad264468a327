/** Installs what stands beside selected objects, and how objects in a document's text are selected. */
import { installActionChips } from './action-chips.ts';
import { installObjectChoice } from './choose-objects.ts';
import { followOpenDoors } from './open-doors.ts';
import { installVideoMode } from './video-mode.ts';

export function installObjectChips(): void {
  followOpenDoors();
  installActionChips();
  installObjectChoice();
  installVideoMode();
}
