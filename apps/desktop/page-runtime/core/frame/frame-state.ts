/**
 * What the frame is and what it may do at the moment. Every routine that reacts to the person or changes the page
 * asks here first. Two of the flags are fixed at load; the others follow the shell's messages.
 */
import { OVERLAY_ATTR, REVISION_KIND } from '#shared/page/editor-marks.ts';

/** True in the editor's frame; in a plain preview the runtime leaves the page alone. */
export let __EDITOR_MODE_DETECT__ = false;

/** Links and forms of the page work while it is being edited. */
export let __LX_LIVE_CANVAS__ = true;

export let __EDITOR_READONLY = false;
export let __READONLY_REASON: ReadOnlyReason = 'offline';

/** An AI generation is writing this page: presses and clicks are swallowed. */
export let __genInteractionLocked = false;
export let __genLockMessage = '';

/** The page is edited as a document, tab by tab. */
export let docShellOn = false;
/** The page is edited as a deck, slide by slide. */
export let deckShellOn = false;

/** The device has no fine pointer; there, a page is edited only once the person has asked for it. */
export let __IS_TOUCH = false;
export let __mobileEditingEngaged = false;

export type ReadOnlyReason = 'deck-view' | 'offline';

/** Reads from the frame's address and storage what holds for as long as the document lives. */
export function readFrameMode(frame: Window = window): void {
  const { search } = frame.location;
  __EDITOR_MODE_DETECT__ = new URLSearchParams(search).get('mode') === 'edit';
  __LX_LIVE_CANVAS__ = liveCanvasOf(search, () => frame.localStorage.getItem('lx_live_canvas'));
  __IS_TOUCH = frame.matchMedia('(hover: none) and (pointer: coarse)').matches;
}

/** The revision of the file that the page was served from. */
export function servedRevision(): string | undefined {
  const note = document.querySelector<HTMLMetaElement>(`meta[${OVERLAY_ATTR}="${REVISION_KIND}"]`);
  return note?.content;
}

/** The address decides, else what is stored, else the canvas is live. */
export function liveCanvasOf(search: string, stored: () => string | null): boolean {
  const asked = /[?&]lx_live_canvas=([01])(?![A-Za-z0-9_])/.exec(search);
  if (asked) return asked[1] === '1';
  try {
    return stored() !== '0';
  } catch {
    return true;
  }
}

export function setReadOnlyState(on: boolean, reason: ReadOnlyReason): void {
  __EDITOR_READONLY = on;
  __READONLY_REASON = reason;
}

/** An empty message keeps the one before. */
export function setGenerationLock(locked: boolean, message: unknown): void {
  __genInteractionLocked = locked;
  if (typeof message === 'string' && message) __genLockMessage = message;
}

export function setDocShellOn(on: boolean): void {
  docShellOn = on;
}

export function setDeckShellOn(on: boolean): void {
  deckShellOn = on;
}

export function setMobileEditingEngaged(on: boolean): void {
  __mobileEditingEngaged = on;
}

/** On a touch screen the page stays a page until the person has asked to edit it. */
export function waitsForTouchEditing(): boolean {
  return __IS_TOUCH && !__mobileEditingEngaged;
}
