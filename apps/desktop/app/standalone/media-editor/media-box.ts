// The box around a piece of media while its page is edited: it can be selected, and given another source. The element
// that the author wrote is kept beside it, whole, and takes its place again when the page is saved.

/** On every box, with the kind of its media. Pictures that the AI made carry it too: they are no boxes. */
export const MEDIA_ATTR = 'data-lx-media';
/** Only on boxes that were built here, with the number under which the author's element is kept. */
const BOX_ATTR = 'data-lx-media-box';
/** The page runtime lets clicks through to these. */
const INTERACTIVE_CLASS = 'veskarune-interactive';

export interface BoxParts {
  kind: 'video' | 'audio' | 'image' | 'youtube' | 'embed';
  /** What plays or shows inside the box. */
  playable: HTMLElement;
  attributes: Record<string, string | null>;
  style: string;
}

/** Puts a box where the author's element is. */
export function boxAround(original: Element, { kind, playable, attributes, style }: BoxParts): HTMLElement {
  const box = document.createElement('div');
  originals.push(original.cloneNode(true) as Element);
  box.setAttribute(MEDIA_ATTR, kind);
  box.setAttribute(BOX_ATTR, String(originals.length - 1));
  for (const [name, value] of Object.entries(attributes)) if (value) box.setAttribute(name, value);
  box.style.cssText = style;
  playable.classList.add(INTERACTIVE_CLASS);
  box.append(playable);
  original.replaceWith(box);
  return box;
}

/** On a copy of the page, never on the page itself: each box becomes the author's element again. */
export function serializeClone<Root extends ParentNode | null | undefined>(root: Root): Root {
  if (!root) return root;
  for (const box of root.querySelectorAll(`[${BOX_ATTR}]`)) serializeBox(box);
  for (const left of root.querySelectorAll(PROJECTION)) left.remove();
  return root;
}

/** What the editor draws into a page, and never saves. */
const PROJECTION = '.lx-outline, .lx-handle, iframe[data-veskarune-embed-runtime]';

const originals: Element[] = [];

/** A number that isn't ours is no box of ours. */
function serializeBox(box: Element): void {
  const original = originals[Number(box.getAttribute(BOX_ATTR))];
  if (original) box.replaceWith(original.cloneNode(true));
}
