/** The card over a placeholder: what is made there, how far it is, and what the person can do. */
import {
  MOTION_PREFIX,
  PENDING_ATTR,
  PENDING_ID_ATTR,
  PENDING_SOURCE_ATTR,
  type PendingState,
  pendingSince,
} from '#shared/page/making/pending-block.ts';
import { h, tkButton, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { type AskField, type AskFieldHost, askField } from './ask-field.ts';
import { describedAs } from './placeholder.ts';
import { checkMark, sketch } from './sketches.ts';

/**
 * The two left out are filled in by drawCard, which reads them from the block: the word from its
 * kind, the typed text from its description.
 */
export interface CardDoors extends Omit<AskFieldHost, 'word' | 'typed'> {
  /** Once more, with the same words. */
  again(): void;
  stop(): void;
  remove(): void;
}

export interface Card {
  el: HTMLElement;
  /**
   * Set only while the card asks for a description. Its timers and its open question for a
   * suggestion outlive the element, so it has to be closed before it is let go.
   */
  field: AskField | null;
}

export function newCard(): Card {
  const el = tkRoot('lxk-pend', 'pending-card');
  el.setAttribute('role', 'group');
  // A press on the card is none on the page.
  for (const type of ['pointerdown', 'mousedown', 'click', 'dblclick'])
    el.addEventListener(type, (event) => event.stopPropagation());
  return { el, field: null };
}

/**
 * Draws the whole card anew for a state; nothing inside it survives from one call to the next. For
 * a mere change of phase setPhase is enough.
 */
export function drawCard(card: Card, block: HTMLElement, state: PendingState, doors: CardDoors): void {
  card.field?.close();
  card.field = null;
  const { el } = card;
  const word = wordOf(block);
  el.dataset.state = state.status;
  // The new art holds no picture yet, and this mark would hide its sketch. showPreview sets it
  // again below if the state brings a preview.
  el.removeAttribute('data-live');
  const art = h('div', 'lxk-pend-art');
  art.append(sketch(block.getAttribute(PENDING_ATTR) ?? ''));
  if (state.status === 'done') art.append(checkMark());
  const kind = h('div', 'lxk-pend-kind', tr(`toolDialogs.pending.kind.${word}`));
  el.setAttribute('aria-label', kind.textContent);
  const buttons = h('div', 'lxk-pend-doors');
  const remove = tkButton({
    kind: 'icon',
    size: 'sm',
    icon: 'close',
    ariaLabel: tr('toolDialogs.pending.remove'),
    title: tr('toolDialogs.pending.remove'),
    onClick: doors.remove,
  });
  const button = (key: string, onClick: () => void, isPrimary = false) =>
    tkButton({
      kind: isPrimary ? 'primary' : 'ghost',
      size: 'sm',
      label: tr(`toolDialogs.pending.${key}`),
      onClick,
    });

  let words: HTMLElement;
  if (state.status === 'ask') {
    const field = askField({ ...doors, word, typed: describedAs(block) });
    card.field = field;
    words = field.el;
    // The kind moves into the field's own element, so that the card has three columns in every
    // state: art, words, buttons.
    words.prepend(kind);
    // The button goes through the field's submit and not straight to doors.go, so an offered text
    // is taken and an empty or overlong one refused, just as with Enter.
    buttons.append(button('make', field.submit, true), remove);
  } else {
    words = h('div', 'lxk-pend-words');
    const label = h('div', 'lxk-pend-label');
    if (state.status === 'failed' || state.status === 'elsewhere') {
      label.className = state.status === 'failed' ? 'lxk-pend-err' : 'lxk-pend-label';
      // A film asked for 10 minutes ago is shown as coming and can only be removed; after 40
      // minutes the same block reads as elsewhere and offers another try.
      const isComing = state.status === 'elsewhere' && isFilmOnItsWay(block, state);
      label.textContent =
        state.status === 'failed'
          ? errorText(state.error)
          : tr(`toolDialogs.pending.${isComing ? 'coming' : 'elsewhere'}`);
      if (!isComing) buttons.append(button('again', doors.again, true));
      buttons.append(remove);
    } else {
      label.textContent = phaseText(state);
      label.classList.toggle('lxk-pend-dots', state.status === 'running');
      // While it runs it can be stopped but not removed; the remaining states here, such as done,
      // get no button at all.
      if (state.status === 'running') buttons.append(button('stop', doors.stop));
    }
    label.setAttribute('role', 'status');
    words.append(kind, h('div', 'lxk-pend-about', describedAs(block)), label);
  }
  el.replaceChildren(art, words, buttons);
  // Has to follow replaceChildren, since showPreview looks for the art inside the card.
  if (state.preview) showPreview(el, state.preview, false);
}

/** Only whoever has asked for a film can look how far it is. Whoever asks once more meanwhile has a second one made. */
function isFilmOnItsWay(block: Element, { jobId = '' }: PendingState): boolean {
  // The age comes from the placeholder's id, not from the state. Without a job id the prefix
  // cannot match, and the answer is no.
  const since = pendingSince(block.getAttribute(PENDING_ID_ATTR) ?? '');
  return jobId.startsWith(MOTION_PREFIX) && Date.now() - since < FILM_TAKES_MS;
}

const FILM_TAKES_MS = 30 * 60_000;

/**
 * Changes the text alone, so the sketch's animation and the pictures go on undisturbed. A card
 * that asks or has failed has no such label and stays as it is. An equal text is not written
 * again, as the label is a live status.
 */
export function setPhase(el: HTMLElement, state: PendingState): void {
  const label = el.querySelector('.lxk-pend-label');
  const text = phaseText(state);
  if (label && label.textContent !== text) label.textContent = text;
}

/** A picture of how far it is. The one before stays underneath until the new one has come. */
export function showPreview(el: HTMLElement, address: string, isAnimated: boolean): void {
  // Only web addresses and embedded pictures of the listed kinds are shown; anything else, such as
  // a relative address or an embedded SVG, leaves the card unchanged.
  const art = el.querySelector('.lxk-pend-art');
  if (!art || !/^(?:https?:\/\/|data:image\/(?:png|jpeg|webp|gif|avif)[;,])/i.test(address)) return;
  const pictures = [...art.querySelectorAll<HTMLImageElement>('.lxk-pend-pic')];
  const newest = pictures.at(-1);
  if (newest?.getAttribute('src') === address) return;
  // With A and B there and C coming, A goes, B stays underneath and C is laid over it. So there
  // are never more than two after a call.
  for (const older of pictures.slice(0, -1)) older.remove();
  const picture = h('img', 'lxk-pend-pic');
  picture.alt = '';
  picture.setAttribute('aria-hidden', 'true');
  if (isAnimated) picture.setAttribute('data-fresh', '');
  picture.src = address;
  // Before the check mark, which thus stays on top; without one the picture goes to the end.
  art.insertBefore(picture, art.querySelector('.lxk-pend-check'));
  el.setAttribute('data-live', '');
}

/** The kind under the name that people know it by. */
function wordOf(block: Element): string {
  // The special names come first because KINDS does not hold them: a video from an explainer is an
  // explainer, any other video a video, and an unlisted kind a plain block.
  const kind = block.getAttribute(PENDING_ATTR) ?? 'block';
  const source = block.getAttribute(PENDING_SOURCE_ATTR);
  if (kind === 'audio') return 'narration';
  if (kind === 'video' && source === 'explainer') return 'explainer';
  if (kind === 'image' && source === 'search') return 'photo';
  return KINDS.has(kind) ? kind : 'block';
}

const KINDS = new Set('image diagram figure chart table video quiz form simulation game block'.split(' '));

/**
 * A key that comes back unchanged is taken to have no text, so an unknown label reads as building
 * instead of showing its key.
 */
function phaseText({ status, label }: PendingState): string {
  if (status === 'done') return tr('toolDialogs.pending.phase.done');
  const key = `toolDialogs.pending.phase.${label || 'building'}`;
  const text = tr(key);
  return text === key ? tr('toolDialogs.pending.phase.building') : text;
}

function errorText(error = 'failed'): string {
  const key = `toolDialogs.pending.err.${error}`;
  const text = tr(key);
  return text === key ? tr('toolDialogs.pending.err.failed') : text;
}
