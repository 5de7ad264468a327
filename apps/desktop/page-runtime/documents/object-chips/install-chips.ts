/** Installs what stands beside selected objects, and how objects in a document's text are selected. */
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { installActionChips } from './action-chips.ts';
import { installObjectChoice } from './choose-objects.ts';
import { changeMediaSource } from './edit-source.ts';
import { followOpenDoors } from './open-doors.ts';
import { installVideoMode } from './video-mode.ts';

export function installObjectChips(): void {
  followOpenDoors();
  installActionChips();
  installObjectChoice();
  installVideoMode();
  registerToolbarCommands({ changeMediaSource });
}
