/**
 * The things in a document's text that are taken whole (pictures, players, drawings, widgets), and which presses are
 * meant for them, for a control inside them, or for the words around them.
 */
import { SIGNATURE_ATTR } from '#shared/documents/signature-line.ts';
import { QR_BLOCK_MARKER } from '#shared/exports/qr-svg.ts';
import { LEGACY_ELEMENT_ROOT } from '#shared/page/format/visual-contracts.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { INTERACTIVE_ROLES } from '../../core/hygiene/interactive-elements.ts';
import { hasPageClickListener } from '../../core/hygiene/page-listeners.ts';
import type { LayoutContext } from '../../core/neighbours/canvas.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { closedDrawingAround, docContextFor } from '../layout-contexts.ts';
import { resolveCropTarget } from './crop-target.ts';

/** The object that holds an element in the context's container. */
export function elementRootOf(el: Element, { profile, container }: LayoutContext): HTMLElement | null {
  const marked = el.closest<HTMLElement>(profile.element);
  if (marked && marked !== container && container.contains(marked)) return marked;
  for (let at: Element | null = el; at && at !== container; at = at.parentElement) {
    if (at.parentElement?.matches(profile.container) && at.matches(LEGACY_ELEMENT_ROOT))
      return at as HTMLElement;
  }
  return null;
}

/** The object of a document that an element belongs to, a drawing with its figure. A picture in a line of text is one, too. */
export function caretObjectFor(el: Element): HTMLElement | null {
  const context = docContextFor(el);
  if (!context || el === context.container || !context.container.contains(el)) return null;
  const drawing = closedDrawingAround(el);
  const root = elementRootOf(drawing ?? el, context) ?? drawing;
  const object = root?.matches('form') ? null : root;
  const picture = object ?? resolveCropTarget(el)?.wrap ?? el.closest<HTMLElement>(PICTURES_IN_TEXT);
  return picture?.closest(OWN_PRESSES) ? null : picture;
}

/** The object that a press selects. Words that can be written inside an object (its caption, a form) take a caret. */
export function caretObjectClickTarget(el: Element): HTMLElement | null {
  const object = caretObjectFor(el);
  if (!object || closedDrawingAround(el)) return object;
  const words = el.closest(WORDS);
  return words && words !== object && object.contains(words) && !isClosed(words, object) ? null : object;
}

/** A game, a simulation, a widget: it is closed to typing. */
export function isInteractiveObject(el: Element): boolean {
  return el.matches('[data-lx-stage]') || el.localName.includes('-');
}

export function insideInteractiveElement(el: Element, context: LayoutContext): boolean {
  const object = elementRootOf(el, context);
  return object !== null && isInteractiveObject(object);
}

/** A press that works a control in an object of the document instead of taking the object. */
export function isObjectUsePress(target: Element): boolean {
  const typing = textEditing.editingElement();
  if (typing?.contains(target) && !textEditing.isCaretTextHost(typing)) return false;
  const context = docContextFor(target);
  if (!docShellOn || !context || closedDrawingAround(target)) return false;
  const object = elementRootOf(target, context);
  const stop = object ?? target.closest(context.profile.container);
  if (!stop || target === object) return false;
  const controls = object ? OBJECT_CONTROL : DOC_CONTROL;
  for (let at: Element | null = target; at && at !== stop; at = at.parentElement) {
    if (at.matches(controls) || INTERACTIVE_ROLES.has((at.getAttribute('role') ?? '').toLowerCase()))
      return true;
    if (at.hasAttribute('onclick') || hasPageClickListener(at)) return true;
    if (object && getComputedStyle(at).cursor === 'pointer') return true;
  }
  return false;
}

/** Lines to sign, formulas and empty places for pictures open something of their own when they are pressed. */
const OWN_PRESSES = `[${SIGNATURE_ATTR}], [data-lx-equation], [data-lumivex-placeholder]`;
const PICTURES_IN_TEXT = `img, picture, video, audio, canvas, [${QR_BLOCK_MARKER}]`;
const WORDS = 'figcaption, p, li, td, th, h1, h2, h3, h4, h5, h6, label, legend, blockquote, pre';
const OBJECT_CONTROL = 'a[href], button, input, select, textarea, summary, option, video, audio';
const DOC_CONTROL = 'input, select, textarea, video, audio';

function isClosed(words: Element, object: Element): boolean {
  const closed = words.closest('[contenteditable="false"]');
  return closed !== null && object.contains(closed);
}
