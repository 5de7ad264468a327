/** Installs what a page's pictures and players need while it is edited. */
import { QR_BLOCK_MARKER } from '#shared/exports/qr-svg.ts';
import {
  __EDITOR_MODE_DETECT__,
  __EDITOR_READONLY,
  waitsForTouchEditing,
} from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { provideDocuments } from '../../core/neighbours/documents.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';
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
  for (const type of ['mousedown', 'click']) addEventListener(type, takeCodeInHand, true);
}

/**
 * Only whoever reads a document or a deck is led on by its QR code. While it is edited, the link takes neither the press nor the keyboard.
 * On any other page, links are used as they are edited.
 */
function takeCodeInHand(event: Event): void {
  const isEdited = __EDITOR_MODE_DETECT__ && !__EDITOR_READONLY && !waitsForTouchEditing();
  if (isEdited && elementOf(event.target)?.closest(CODE_LINK)) event.preventDefault();
}

const CODE_LINK = `:is(${DOC_TAB}, [data-lumivex-slide]) [${QR_BLOCK_MARKER}] a`;

/** The page's own media editor has put a box around what it looks after. */
function lxOwnsMedia(el: Element): boolean {
  return el.closest('div[data-lx-media]') !== null;
}
