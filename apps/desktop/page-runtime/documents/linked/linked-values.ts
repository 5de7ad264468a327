/**
 * Linked values while a page is written in: what is typed in one place of a value reaches the others, what is typed at a
 * chip's edge lands outside it, and a text that stands in several places can be linked. Nothing is saved from here: every
 * change is handed to the page's editing as an edit of the person.
 */
import { CHIP, LINKED_VALUE_CHANGED, PAIR_CHANGED, pairBlockAround } from '#shared/documents/dom/chips.ts';
import type { LinkPlan } from '#shared/documents/intelligence/items.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { typedByRuntime } from '../../editing/session/text-session.ts';
import { applyPlan, type LinkedIds, unlink } from './apply-plan.ts';
import { linkedCard } from './card.ts';
import {
  besideChip,
  ComposingAtEdge,
  caretAtEdge,
  enterChipBehind,
  putOutside,
  staysInside,
} from './chip-edges.ts';
import { chipAround, chipAtCaret, EMPTIED, setWords, wordsOf } from './chip-words.ts';
import type { LinkedValuesHost } from './host.ts';
import { linkOffer } from './link-offer.ts';
import { linkedLook } from './look.ts';
import { pairSync } from './pair-sync.ts';
import { settleLineBreak, settleNewParagraph } from './parted-chips.ts';
import { reveal, revealEl, type WhatToReveal } from './reveal.ts';
import { linkedTyping } from './typing-session.ts';

export interface LinkedValuesApi {
  applyPlan(plan: LinkPlan): LinkedIds;
  /** Answers in how many blocks something was unlinked. */
  unlink(vars: readonly string[], pairs: readonly string[]): number;
  reveal(what: WhatToReveal): boolean;
  setLook(on: boolean): void;
  refreshLook(): void;
  /** What is being typed reaches every place now. */
  endSession(): void;
  /** The page has changed under what is being typed. */
  forgetSession(): void;
  dispose(): void;
}

export function initLinkedValues(host: LinkedValuesHost): LinkedValuesApi {
  const listening = new AbortController();
  const sessions = linkedTyping(host);
  const look = linkedLook(host.readOnly);
  const offer = linkOffer(host);
  const pairs = pairSync(host);
  const card = linkedCard({
    unlinkAll(id) {
      if (unlink([id], [], host)) host.toast(tr('toolDialogs.linked.unlinked'));
    },
    reveal: (chip) => revealEl(chip, revealing),
    closed: (id) => look.endPeek(id),
  });
  const revealing = { host, look, cardId: card.cardId };
  /** The words of each chip before the input that is on its way. */
  const wordsBefore = new WeakMap<Element, string>();
  let composing: ComposingAtEdge | null = null;
  let press: { chip: HTMLElement; x: number; y: number } | null = null;

  function on<E extends Event>(
    target: EventTarget,
    type: string,
    hear: (event: E) => void,
    isCapturing = true,
  ): void {
    const guarded = (event: Event) => {
      try {
        hear(event as E);
      } catch (error) {
        frameLog.warn(`[linked] ${type} failed`, String(error).slice(0, 120));
      }
    };
    target.addEventListener(type, guarded, { capture: isCapturing, signal: listening.signal });
  }

  const isLeftAlone = () => host.suggesting() || host.readOnly();

  on<CustomEvent<{ was?: unknown }>>(document, LINKED_VALUE_CHANGED, ({ target, detail }) => {
    const chip = chipAround(target as Node);
    if (!chip?.isConnected || typeof detail?.was !== 'string') return;
    try {
      sessions.rewritten(chip, detail.was);
    } catch (error) {
      frameLog.warn('[linked] a rewritten value did not reach its copies', String(error).slice(0, 120));
    }
  });

  on(document, PAIR_CHANGED, ({ target }) => pairs.changedIn(target as HTMLElement));

  on<InputEvent>(document, 'beforeinput', () => {
    if (!isLeftAlone()) enterChipBehind();
    const chip = chipAtCaret();
    if (!chip) return;
    wordsBefore.set(chip, wordsOf(chip));
    // While nothing of the next value is typed yet, the last one can be finished as a step of its own.
    if (sessions.current() && sessions.current()?.chip !== chip && !isLeftAlone()) sessions.end();
  });
  // Behind whoever takes down the typing: what is put outside here counts as typed.
  on<InputEvent>(document, 'beforeinput', keepValueWhole, false);

  function keepValueWhole(event: InputEvent): void {
    if (isLeftAlone() || event.defaultPrevented || !event.cancelable) return;
    const { inputType } = event;
    if (/^delete(?!By)/.test(inputType)) {
      const emptied = emptiedBy(event);
      if (!emptied) return;
      event.preventDefault();
      setWords(emptied, EMPTIED);
      const text = document.createTreeWalker(emptied, NodeFilter.SHOW_TEXT).nextNode();
      if (text) getSelection()?.collapse(text, EMPTIED.length);
      typedByRuntime(emptied, inputType);
      return;
    }
    const data = inputType === 'insertFromPaste' ? event.dataTransfer?.getData('text/plain') : event.data;
    const isInLine = /^insert(?:Text|FromPaste)$/.test(inputType) && data && !/[\r\n]/.test(data);
    const at = isInLine ? caretAtEdge() : null;
    if (!at || !data) return;
    const session = sessions.current();
    const base = session?.chip === at.chip ? session.base : null;
    if (staysInside(wordsOf(at.chip), data, at.edge, base)) return;
    event.preventDefault();
    putOutside(at.chip, data, at.edge);
  }

  // Before whoever takes down the typing: the other places are changed by the same edit.
  on<InputEvent>(document, 'input', ({ inputType }) => {
    if (isLeftAlone()) return;
    if (inputType === 'insertParagraph') settleNewParagraph(host.blockOf);
    if (inputType === 'insertLineBreak') settleLineBreak();
    const chip = chipAtCaret();
    if (chip) {
      if (composing?.chip === chip) return;
      card.close(false);
      sessions.typedIn(chip, wordsBefore.get(chip) ?? wordsOf(chip));
      return;
    }
    sessions.typedElsewhere();
    const block = pairBlockAround(elementOf(getSelection()?.anchorNode));
    if (!block) return;
    look.markPair(block);
    pairs.typedIn(block);
  });

  on(document, 'compositionstart', () => {
    if (!isLeftAlone()) enterChipBehind();
    const at = isLeftAlone() ? null : caretAtEdge();
    composing = at && sessions.current()?.chip !== at.chip ? new ComposingAtEdge(at.chip, at.edge) : null;
  });
  on<CompositionEvent>(document, 'compositionend', ({ data }) => {
    const composed = composing;
    composing = null;
    if (!composed || isLeftAlone()) return;
    if (composed.takeOut()) wordsBefore.delete(composed.chip);
    else if (composed.chip.isConnected) typedByRuntime(composed.chip, 'insertCompositionText', data);
  });

  // What comes with formats is put where the selection stands, without an input of the browser.
  on<ClipboardEvent>(document, 'paste', ({ clipboardData }) => {
    const at = clipboardData?.types.includes('text/html') && !isLeftAlone() ? caretAtEdge() : null;
    if (at) getSelection()?.collapse(...besideChip(at.chip, at.edge));
  });

  on(document, 'selectionchange', () => {
    dropEmptied();
    look.markPair(pairBlockAround(elementOf(getSelection()?.anchorNode)));
  });
  on(document, 'selectionchange', offer.look);
  // Only now the way to a comment stands there, too.
  on(document, 'pointerup', offer.look);
  on(document, 'focusout', () => look.markPair(null));

  /** A chip that stayed empty when the caret left it is no place of its value any more. */
  function dropEmptied(): void {
    const chip = sessions.current()?.chip;
    if (!chip?.isConnected || chip.textContent !== EMPTIED || chipAtCaret() === chip) return;
    const parent = chip.parentElement!;
    chip.remove();
    typedByRuntime(parent, 'deleteContentBackward');
  }

  on<PointerEvent>(document, 'pointerdown', ({ target, button, clientX: x, clientY: y }) => {
    const chip = chipAround(target as Node);
    press = chip && button === 0 ? { chip, x, y } : null;
  });
  on<PointerEvent>(document, 'pointerup', ({ target, button, clientX, clientY }) => {
    const pressed = press;
    press = null;
    if (!pressed?.chip.isConnected || button !== 0 || !pressed.chip.contains(target as Node)) return;
    if (Math.hypot(clientX - pressed.x, clientY - pressed.y) > CLICK_PX || host.readOnly()) return;
    setTimeout(() => {
      const isSelecting = getSelection()?.isCollapsed === false;
      if (!isSelecting && pressed.chip.isConnected) card.openCard(pressed.chip);
    });
  });

  // While the look is off, Alt shows what is linked.
  on<KeyboardEvent>(window, 'keydown', ({ key }) => {
    if (key === 'Alt' && !look.isOn() && document.querySelector(CHIP)) look.peek('all');
  });
  on<KeyboardEvent>(window, 'keyup', ({ key }) => {
    if (key === 'Alt') look.endPeek('all');
  });
  on(window, 'blur', ({ target }) => target === window && look.endPeek(), false);

  return {
    applyPlan: (plan) => applyPlan(plan, host),
    unlink: (vars, pairIds) => unlink(vars, pairIds, host),
    reveal: (what) => reveal(what, revealing),
    setLook: look.setLook,
    refreshLook() {
      look.refreshLook();
      if (!host.readOnly()) return;
      card.close(false);
      offer.close();
    },
    endSession: sessions.end,
    forgetSession: sessions.drop,
    dispose() {
      listening.abort();
      sessions.dispose();
      pairs.dispose();
      offer.close();
      look.dispose();
      card.close(false);
    },
  };
}

const CLICK_PX = 4;

/** The chip whose last words this deletion takes. It stays, so that the value can be written anew; an empty one goes. */
function emptiedBy(event: InputEvent): HTMLElement | null {
  const chip = chipAtCaret();
  const [range] = event.getTargetRanges();
  if (!chip || !range || !chip.contains(range.startContainer) || !chip.contains(range.endContainer))
    return null;
  const words = wordsOf(chip);
  const taken = document.createRange();
  taken.setStart(range.startContainer, range.startOffset);
  taken.setEnd(range.endContainer, range.endOffset);
  return words && taken.toString().replaceAll(EMPTIED, '') === words ? chip : null;
}
