/** Installs what a page's pictures and players need while it is edited. */
import { provideDocuments } from '../../core/neighbours/documents.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { DRAWN_BLOCK_COMMANDS } from './drawn-blocks.ts';
import { installEmbedUpkeep } from './embed-upkeep.ts';
import { elementsUsingFailedFiles } from './failed-files.ts';
import { installInlinePictures } from './inline-pictures.ts';
import { MEDIA_COMMANDS } from './media-commands.ts';
import { PICTURE_COMMANDS } from './picture-tools.ts';

export function installMedia(): void {
  provideDocuments({ elementsUsingFailedFiles, lxOwnsMedia });
  registerToolbarCommands({ ...MEDIA_COMMANDS, ...PICTURE_COMMANDS, ...DRAWN_BLOCK_COMMANDS });
  installEmbedUpkeep();
  installInlinePictures();
}

/** The page's own media editor has put a box around what it looks after. */
function lxOwnsMedia(el: Element): boolean {
  return el.closest('div[data-lx-media]') !== null;
}
