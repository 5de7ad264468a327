/** Pictures in an open drawing. They lie under its shapes and lines. */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { selectorForElementId } from '#shared/page/element-id.ts';
import { postToHostOr } from '../../core/frame/host-link.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { pushElementInsert } from '../../core/operations/record-edit.ts';
import { wordsOfAddress } from '../../documents/media/file-words.ts';
import { mediaBesidePage } from '../../documents/media/library.ts';
import { handleMediaCommand, parseMediaPayload } from '../../documents/media/media-commands.ts';
import { isMediaAddress, openEditSourceDialog } from '../../documents/media/source-dialog.ts';
import { isDoorOpen } from '../../documents/object-chips/open-doors.ts';
import { __uploadMediaFile } from '../../editing/pictures/media-upload.ts';
import { besideTyping } from '../../editing/session/text-session.ts';
import type { ToolbarCommand } from '../../editing/toolbar/dispatcher.ts';
import { portableSrc } from '../../editing/toolbar/picture-source.ts';
import { buildDrawImage } from '../lines/shape-boxes.ts';
import { drawing } from './open-drawing.ts';
import { drawPick } from './picking.ts';
import { drawChanged } from './reporting.ts';
import { drawSetTool } from './tool-choice.ts';

/** In the shell's gallery; as long as there is none, in the frame's own dialog. */
export function askForPicture(): void {
  if (!isDoorOpen('mediaGallery')) {
    openEditSourceDialog({
      tag: 'img',
      currentSrc: '',
      list: mediaBesidePage,
      upload: __uploadMediaFile,
      onSave: (src) => src && drawPlaceImage(portableSrc(src), wordsOfAddress(src)),
    });
    return;
  }
  drawing.pictureAskedAt = Date.now();
  const forget = () => {
    drawing.pictureAskedAt = 0;
  };
  postToHostOr(forget, 'open-media-gallery', { mediaType: 'image', intent: 'insert' });
}

/** A picture that was chosen for the open drawing goes into it, every other one into the page. */
export const insertImage: ToolbarCommand = (action) => {
  const wasAsked = drawing.pictureAskedAt > 0;
  drawing.pictureAskedAt = 0;
  const { src, alt } = parseMediaPayload(action.value ?? '');
  const isForDrawing = wasAsked && src !== '' && isMediaAddress(src, 'img');
  if (!isForDrawing || !drawPlaceImage(portableSrc(src), alt ?? wordsOfAddress(src)))
    handleMediaCommand(action);
};

/** Answers false when no drawing is open. The picture comes once its size is known. */
export function drawPlaceImage(src: string, alt: string): boolean {
  if (!drawing.canvas?.isConnected) return false;
  const asked = getOrAssignElementId(drawing.canvas);
  const place = (ratio: number) => {
    // By then it may be closed, and another one open.
    const canvas = document.querySelector<HTMLElement>(selectorForElementId(asked));
    if (!canvas || blockedByReadOnly()) return;
    const isOpen = drawing.canvas === canvas;
    const box = isOpen
      ? putInto(canvas, src, alt, ratio)
      : besideTyping(() => putInto(canvas, src, alt, ratio, true));
    if (!isOpen) return;
    drawSetTool('select');
    drawPick(box);
    drawChanged();
  };
  const picture = new Image();
  picture.onload = () => place(picture.naturalWidth / picture.naturalHeight || 1);
  picture.onerror = () => place(4 / 3);
  picture.src = src;
  return true;
}

/** `isStep`: as a step of the page's history, and told to the shell. */
function putInto(canvas: HTMLElement, src: string, alt: string, ratio: number, isStep = false): HTMLElement {
  const { width, height } = canvas.getBoundingClientRect();
  const tall = height ? Math.min(90, (40 * width) / ratio / height) : 40;
  const box = buildDrawImage(canvas, src, alt, {
    left: 30,
    top: Math.max(2, (100 - tall) / 2),
    width: 40,
    height: tall,
  });
  canvas.insertBefore(
    box,
    canvas.querySelector(':scope > :is([data-lx-shape], [data-lx-line])') ?? canvas.firstChild,
  );
  getOrAssignElementId(box);
  assignIdsToDescendants(box);
  if (isStep) pushElementInsert(canvas, authoredChildren(canvas).indexOf(box), box.outerHTML);
  return box;
}
