/** What the shell's motion panel asks of the deck, and what the selection tells about motion. */

import type { DeckMotionMark } from '#shared/frame/element-selection.ts';
import type { DeckMotionCommand } from '#shared/motion/deck-motion.ts';
import { EFFECT_IDS, isMotionSound } from '#shared/motion/effects.ts';
import { MOTION_ATTR, type MotionStep } from '#shared/motion/steps.ts';
import {
  parseMotionTransition,
  serializeMotionTransition,
  TRANSITION_ATTR,
} from '#shared/motion/transitions.ts';
import { clampMotionMs, MOTION_DEFAULT_ANIM_MS } from '#shared/motion/words.ts';
import { SKIP_ATTR } from '#shared/page/slide-operations.ts';
import { aiLockTargets } from '../../core/ai-edits/ai-locks.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { provideCanvas } from '../../core/neighbours/canvas.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import type { PageMotion } from '../../deck-player/start-player.ts';
import { containersOf, deckActiveIndex, onDeckActive, resolveDeckShell } from '../deck-shell.ts';
import { refusesGesture } from '../placing/gesture-step.ts';
import { changeOf, commitMotionChanges, writeSequence } from './motion-changes.ts';
import { hover } from './motion-hover.ts';
import { BOX, type DeckMotionDeps, sequenceOf } from './motion-state.ts';
import { installMotionWatch, noteAdded, report, setMotionWatch } from './motion-watch.ts';
import { noteOnSlide } from './speaker-notes.ts';

/**
 * Ties the panel's messages to the deck. Commands for notes and motion end in a report even when
 * they were refused, so that the panel goes back to what the deck really holds. Watching reports
 * at once when it is switched on, and drops the hover when it is switched off.
 */
export function installDeckMotion(): void {
  provideCanvas({ deckMotionOf });
  installMotionWatch(DECK);
  onDeckActive(() => report(DECK));
  onHostMessage('deck:motion-op', (command) => {
    if (command.op === 'watch') {
      setMotionWatch(command.on === true);
      if (command.on) report(DECK, true);
      else hover(undefined, DECK);
    } else if (command.op === 'hover') hover(command.id, DECK);
    else if (command.op === 'play') playActiveSlide();
    else if (command.op === 'notes') {
      // Notes are held back by read-only alone; the AI's locks, which stop the other changes,
      // aren't asked here.
      if (!blockedByReadOnly()) changeNotes(command);
      report(DECK, true);
    } else {
      // A change takes the whole deck along, and what the AI has half written must not be in it.
      if (!refusesGesture(...aiLockTargets.values())) change(command);
      // The panel shows already what it has asked for.
      report(DECK, true);
    }
  });
}

/** Whether a selected element can move: the box that it is in, or the slide that it is. */
export function deckMotionOf(el: Element | null, isSlideMenu = false): DeckMotionMark | undefined {
  // The box is looked for first, so an element within one answers for the box even from the
  // slide's menu. Outside a box, the slide itself or a call for the slide menu gives the slide
  // mark. Asking can write to the page, since an element without an id is given one.
  const slides = el ? DECK.slides() : [];
  if (!el || !slides.length) return undefined;
  const box = el.closest<HTMLElement>(BOX);
  if (box && slides.some((slide) => slide.contains(box))) {
    return { boxId: DECK.elementId(box), animated: box.hasAttribute(MOTION_ATTR) };
  }
  return isSlideMenu || slides.includes(el as HTMLElement) ? { slide: true } : undefined;
}

/**
 * All of it is looked up at the time of the call, so nothing goes stale when slides come and go.
 * Where the shell's unit isn't a slide the list is empty, and the commands below then find no
 * slide and do nothing.
 */
const DECK: DeckMotionDeps = {
  slides() {
    const shell = resolveDeckShell();
    return shell?.shell.unit === 'slide' ? containersOf(shell) : [];
  },
  activeIndex() {
    const shell = resolveDeckShell();
    return shell ? deckActiveIndex(shell) : 0;
  },
  elementId: (el) => getOrAssignElementId(el),
  // A multi-selection goes before the single element, and that before the text being written in.
  // Two selected lines of one box give that box once; what lies in no box of a slide is dropped.
  selectedBoxes() {
    const one = selectedElement ?? textEditing.editingElement();
    const selected = multiSelectedElements.length ? multiSelectedElements : one ? [one] : [];
    const boxes = selected.map((el) => el.closest<HTMLElement>(`[data-lumivex-slide] ${BOX}`));
    return [...new Set(boxes.filter((box) => box !== null))];
  },
  findById: (id) => (liveElementsByIds([id])[0] as HTMLElement | undefined) ?? null,
  send: postToHost,
  warn: frameLog.warn,
};

type Notes = Extract<DeckMotionCommand, { op: 'notes' }>;

/**
 * A slide id that matches nothing leaves the notes unwritten rather than putting them on the
 * active slide. Missing text becomes an empty string.
 */
function changeNotes({ text, slideId }: Notes): void {
  const slide = slideId
    ? DECK.slides().find((one) => DECK.elementId(one) === slideId)
    : DECK.slides()[DECK.activeIndex()];
  if (slide) noteOnSlide(slide, String(text ?? ''));
}

type Change = Exclude<DeckMotionCommand, { op: 'watch' | 'hover' | 'play' | 'notes' }>;

/**
 * Works on the steps of the active slide as one list in playing order. A step is named by its box
 * and its index within it, such as "a:0" and "a:1" for two steps of box a, so removing one can
 * shift the names of those behind it. An id that isn't found changes nothing.
 */
function change(command: Change): void {
  const slide = DECK.slides()[DECK.activeIndex()];
  if (!slide) return;
  if (command.op === 'transition') {
    changeTransition(slide, command);
    return;
  }
  const steps = sequenceOf(slide).map(({ key: box, stepIndex, step }) => {
    return { id: `${DECK.elementId(box)}:${stepIndex}`, box, step };
  });
  if (command.op === 'add') {
    addSteps(slide, steps, command);
    return;
  }
  const at = steps.findIndex(({ id }) => id === command.id);
  const item = steps[at];
  if (!item) return;
  if (command.op === 'set') {
    steps[at] = { ...item, step: { ...item.step, ...cleanPatch(command.patch) } };
    commitMotionChanges(writeSequence(slide, steps), 'Change animation');
    return;
  }
  steps.splice(at, 1);
  // The index counts in the list without the moved step: taking A out of A, B, C and putting it at
  // 2 gives B, C, A. Fractions are cut off, NaN and negative numbers become 0, and an index past
  // the end appends. For a removal nothing is put back, and writeSequence clears a box that has no
  // step left.
  if (command.op === 'move') steps.splice(Math.max(0, Math.trunc(command.index) || 0), 0, item);
  commitMotionChanges(
    writeSequence(slide, steps),
    command.op === 'move' ? 'Reorder animations' : 'Remove animation',
  );
}

function addSteps(
  slide: HTMLElement,
  steps: { box: HTMLElement; step: MotionStep }[],
  { elementIds, effect }: Extract<Change, { op: 'add' }>,
): void {
  if (!EFFECT_IDS.has(effect)) return;
  // An id may belong to something inside a box, so it is led up to the box. Duplicates, unknown
  // ids and boxes of other slides fall out before any step is made.
  const found = elementIds.map((id) => DECK.findById(id)?.closest<HTMLElement>(BOX));
  const boxes = [...new Set(found)].filter((box) => box && slide.contains(box)) as HTMLElement[];
  const last = boxes.at(-1);
  if (!last) return;
  // The boxes added together play as one: of three, the first waits for a click and the other two
  // start with it. The order stays null here because writeSequence numbers the whole list.
  const added = boxes.map((box, index) => {
    const step: MotionStep = {
      effect,
      start: index ? 'with' : 'click',
      duration: MOTION_DEFAULT_ANIM_MS,
      order: null,
      byParagraph: false,
      sound: null,
    };
    return { box, step };
  });
  // `steps` is still the list without the new ones, so the count is the index that the new step
  // will get: a box with steps 0 and 1 gets 2.
  noteAdded(`${DECK.elementId(last)}:${steps.filter(({ box }) => box === last).length}`);
  // The boxes are also passed as extra: writeSequence otherwise knows just those that have moved
  // before, and would drop the steps of a new one.
  commitMotionChanges(writeSequence(slide, [...steps, ...added], boxes), 'Add animation');
}

/**
 * The value is written, parsed and written again, so that what reaches the attribute is a form the
 * parser accepts. Empty text takes the attribute away. Slides that have the transition already
 * yield no change; with all of five slides and three set, two are changed in one undo step.
 */
function changeTransition(slide: HTMLElement, { value, all }: Extract<Change, { op: 'transition' }>): void {
  const text = serializeMotionTransition(value && parseMotionTransition(serializeMotionTransition(value)));
  const slides = all ? DECK.slides() : [slide];
  const changes = slides.flatMap((one) => changeOf(one, TRANSITION_ATTR, text || null));
  commitMotionChanges(changes, 'Transition');
}

/**
 * Takes over known fields with fitting values and leaves the others out, so spreading the result
 * over a step can't blank a field. Null is a value for the sound and takes it off, while undefined
 * leaves it as it was. A patch can't set the order, which comes from the place in the list.
 */
function cleanPatch(patch: Partial<MotionStep>): Partial<MotionStep> {
  const { effect, start, duration, byParagraph, sound } = patch;
  return {
    ...(effect !== undefined && EFFECT_IDS.has(effect) && { effect }),
    ...((start === 'click' || start === 'with' || start === 'after') && { start }),
    ...(typeof duration === 'number' && { duration: clampMotionMs(duration) }),
    ...(typeof byParagraph === 'boolean' && { byParagraph }),
    ...((sound === null || (sound && isMotionSound(sound))) && { sound }),
  };
}

/** The deck's own player shows it, on a copy. */
function playActiveSlide(): void {
  const slides = DECK.slides();
  const index = DECK.activeIndex();
  const slide = slides[index];
  if (!slide) return;
  // The slide to come from is the nearest earlier one that isn't skipped: with slide 1 skipped,
  // slide 2 is previewed as coming from 0. The first slide has none and passes null. Without a
  // player on the window nothing happens.
  const before = slides.slice(0, index).findLast((other) => !other.hasAttribute(SKIP_ATTR)) ?? null;
  (window as { LXPMotion?: PageMotion }).LXPMotion?.previewSlide(slide, before);
}
