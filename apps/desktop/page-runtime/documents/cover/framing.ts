/** Moves and enlarges the picture of a cover in its band, until the person is done with it. */
import {
  DOC_COVER_ZOOM_MAX,
  DOC_COVER_ZOOM_MIN,
  type DocCoverFrame,
  docCoverFrameText,
  parseDocCoverFrame,
} from '#shared/documents/cover.ts';
import { DOC_COVER_FRAME_ATTR, DOC_COVER_SRC_ATTR } from '#shared/documents/document-markup.ts';
import { docCoverCss } from '#shared/documents/dom/cover-style.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { leaveKeyboardToText } from '../../core/tool-kit/tool-dialog.ts';
import { tkBar, tkBarHint, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { tkCss, toolSize } from '../../core/tool-kit/tool-styles.ts';
import { documentRoot } from '../../editing/session/document-places.ts';
import { docCoverRect } from './band.ts';
import { actionButton } from './cover-buttons.ts';

export interface CoverFraming {
  /** Puts the tool where the band is now. */
  place(): void;
  cancel(): void;
}

/** `finished` gets the new frame, or null when everything stays as it was. */
export function startFraming(finished: (frame: string | null) => void): CoverFraming {
  const root = documentRoot()!;
  const source = root.getAttribute(DOC_COVER_SRC_ATTR) ?? '';
  const frame = parseDocCoverFrame(root.getAttribute(DOC_COVER_FRAME_ATTR));
  const picture = new Image();
  picture.src = source;
  const layer = tkRoot('lxk-cover-layer', 'doc-cover-framing');
  const bar = tkBar('doc-cover-framing-bar', tr('toolDialogs.docCover.frameHint'));
  const listening = new AbortController();
  const { signal } = listening;

  const show = () => {
    const preview = docCoverCss(source, frame).replace('::before{', '::before{transition:none!important;');
    chromeStyle(PREVIEW_ID, 'doc-cover-framing-style', preview);
  };
  /** Moves the picture by pixels of the frame. */
  const nudge = (dx: number, dy: number) => {
    const room = spareRoom(picture, frame);
    if (room.x) frame.x = clamp(frame.x - (dx / room.x) * 100, 0, 100);
    if (room.y) frame.y = clamp(frame.y - (dy / room.y) * 100, 0, 100);
    show();
  };
  const zoom = (by: number) => {
    frame.zoom = clamp(frame.zoom + by, DOC_COVER_ZOOM_MIN, DOC_COVER_ZOOM_MAX);
    show();
  };
  const end = (isKept: boolean) => {
    if (signal.aborted) return;
    listening.abort();
    leaveKeyboardToText(bar);
    layer.remove();
    bar.remove();
    finished(isKept ? docCoverFrameText(frame) : null);
    document.getElementById(PREVIEW_ID)?.remove();
  };
  const framing: CoverFraming = {
    place() {
      const band = docCoverRect();
      if (!band) return;
      const { width, height } = toolSize(bar);
      tkCss(layer, {
        left: `${band.left}px`,
        top: `${band.top}px`,
        width: `${band.width}px`,
        height: `${band.height}px`,
      });
      tkCss(bar, {
        left: `${Math.round(Math.max(8, band.left + (band.width - width) / 2))}px`,
        top: `${Math.round(Math.max(8, Math.min(band.bottom - height - 12, innerHeight - height - 8)))}px`,
      });
    },
    cancel: () => end(false),
  };

  const actions: Record<string, () => void> = {
    smaller: () => zoom(-10),
    larger: () => zoom(10),
    cancel: () => end(false),
    done: () => end(true),
  };
  bar.append(
    tkBarHint(tr('toolDialogs.docCover.frameHint')),
    ...Object.entries(actions).map(([name, run]) => actionButton(name, run, { isOnBar: true })),
  );
  layer.addEventListener('pointerdown', (event) => {
    event.preventDefault();
    event.stopPropagation();
    layer.setPointerCapture(event.pointerId);
  });
  layer.addEventListener('pointermove', (event) => {
    if (layer.hasPointerCapture(event.pointerId)) nudge(event.movementX, event.movementY);
  });
  layer.addEventListener('wheel', (event) => {
    if (!event.ctrlKey) return;
    event.preventDefault();
    zoom(event.deltaY > 0 ? -10 : 10);
  });
  const onFrameKey = (event: KeyboardEvent) => {
    if (event.isComposing) return;
    const step = event.shiftKey ? 40 : 8;
    const keys: Record<string, () => void> = {
      Escape: () => end(false),
      Enter: () =>
        end(event.target instanceof HTMLButtonElement ? event.target.dataset.action !== 'cancel' : true),
      ArrowLeft: () => nudge(step, 0),
      ArrowRight: () => nudge(-step, 0),
      ArrowUp: () => nudge(0, step),
      ArrowDown: () => nudge(0, -step),
      '+': () => zoom(10),
      '=': () => zoom(10),
      '-': () => zoom(-10),
      _: () => zoom(-10),
    };
    const act = Object.hasOwn(keys, event.key) ? keys[event.key] : undefined;
    if (!act) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    act();
  };
  addEventListener('keydown', onFrameKey, { capture: true, signal });
  document.body.append(layer, bar);
  framing.place();
  bar.querySelector<HTMLElement>('[data-action="done"]')?.focus({ preventScroll: true });
  return framing;
}

const PREVIEW_ID = 'lx-doc-cover-framing';

/** How far the picture reaches beyond its band, in pixels. */
function spareRoom(
  { naturalWidth, naturalHeight }: HTMLImageElement,
  { zoom }: DocCoverFrame,
): { x: number; y: number } {
  const band = docCoverRect();
  if (!band || !naturalWidth || !naturalHeight) return { x: 0, y: 0 };
  const scale = Math.max(band.width / naturalWidth, band.height / naturalHeight) * (zoom / 100);
  return { x: naturalWidth * scale - band.width, y: naturalHeight * scale - band.height };
}

function clamp(number: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, number));
}
