/**
 * The placeholders of a page while it is edited. Over each lies a card: it asks what the person wants, shows how far the
 * making is, and goes with its placeholder. A job starts only when the person asks for it here, never because a placeholder
 * is found: one that came back by an undo, or was pasted, asks.
 */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import {
  MOTION_PREFIX,
  newPendingId,
  PENDING_ATTR,
  PENDING_ID_ATTR,
  PENDING_JOB_ATTR,
  type PendingState,
} from '#shared/page/making/pending-block.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { onChildrenChanged, onElementsAdded, whenParsed } from '../../core/hygiene/page-watch.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildElementDeleteOp, buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { withOwnBox } from '../../editing/blocks/own-box.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { passOver } from '../../editing/session/live-typing.ts';
import { landAsOneStep } from '../placing/one-step.ts';
import { type Card, type CardDoors, drawCard, newCard, setPhase, showPreview } from './card.ts';
import { settleLanded } from './landed.ts';
import { layCards, revealBlock } from './layout.ts';
import { ensureCss } from './look.ts';
import {
  blockWithPendingId,
  captionOf,
  createPendingElement,
  describedAs,
  type PendingOptions,
} from './placeholder.ts';

export interface PendingHost {
  readOnly(): boolean;
  start(block: HTMLElement): void;
  /** The job was begun before this page was opened. */
  follow(pendingId: string, jobId: string): void;
  stop(pendingId: string): void;
  suggest?(
    block: HTMLElement,
    typed: string,
    onRest: (rest: string) => void,
    signal: AbortSignal,
  ): Promise<void>;
  /** A placeholder was taken away: `index` counts the parent's authored children. */
  removed(parent: Element, index: number, options: { returnCaret?: boolean }): void;
  /** The person goes on writing behind what stands there, unless they do so elsewhere already. */
  writeOn(parent: Element, index: number): void;
  ensureRuntime(): void;
}

export interface PendingBlocks {
  /** Puts a new placeholder where `place` puts it, and opens it. Answers whether it is in the page. */
  create(options: PendingOptions, place: (el: HTMLElement) => boolean): boolean;
  /** Opens the card of a new placeholder: it starts when there is a description, else it asks. */
  open(block: HTMLElement): void;
  setState(pendingId: string, next: PendingState): void;
  /** Starts the making of the placeholder with this id. */
  start(pendingId: string): void;
  landed(pendingId: string, options: { usesRuntime?: boolean }): void;
}

const GONE_AFTER_MS = 2000;
const FILM = '.lx-motion-embed';

export function initPendingBlocks(host: PendingHost): PendingBlocks {
  const cards = new Map<string, Card>();
  const states = new Map<string, PendingState>();
  /** What the placeholders with a job are known by in the page. Their elements take it over. */
  const elementIds = new Map<string, string>();
  let isQueued = false;

  const layoutSoon = () => {
    if (isQueued) return;
    isQueued = true;
    requestAnimationFrame(() => {
      isQueued = false;
      layout();
    });
  };
  const sizes = new ResizeObserver(layoutSoon);

  function layout(): void {
    const shown: [string, HTMLElement, HTMLElement][] = [];
    for (const [id, card] of cards) {
      const block = blockWithPendingId(id);
      if (block) shown.push([id, block, card.el]);
      else forget(id);
    }
    layCards(shown);
  }

  function forget(id: string): void {
    cards.get(id)?.field?.close();
    cards.get(id)?.el.remove();
    cards.delete(id);
    if (states.get(id)?.status !== 'running') return;
    // A page that is drawn anew brings its placeholders back at once.
    setTimeout(() => {
      // Another window may have put its element in.
      if (states.get(id)?.status !== 'running' || blockWithPendingId(id) || landedFor(id)) return;
      states.delete(id);
      elementIds.delete(id);
      host.stop(id);
    }, GONE_AFTER_MS);
  }

  function landedFor(id: string): HTMLElement | null {
    const [el] = liveElementsByIds([elementIds.get(id) ?? '']) as HTMLElement[];
    return el && !el.hasAttribute(PENDING_ATTR) ? el : null;
  }

  function draw(block: HTMLElement): void {
    const id = block.getAttribute(PENDING_ID_ATTR)!;
    const card = cards.get(id) ?? newCard();
    if (!cards.has(id)) {
      cards.set(id, card);
      document.body.append(card.el);
      sizes.observe(block);
      sizes.observe(card.el);
    }
    drawCard(card, block, states.get(id) ?? { status: 'ask' }, doorsOf(id));
  }

  function doorsOf(id: string): CardDoors {
    const withBlock = (run: (block: HTMLElement) => void) => () => {
      const block = blockWithPendingId(id);
      if (block) run(block);
    };
    return {
      ...(host.suggest && {
        suggest: async (typed, onRest, signal) => {
          const block = blockWithPendingId(id);
          if (block) await host.suggest!(block, typed, onRest, signal);
        },
      }),
      go(description) {
        const block = blockWithPendingId(id);
        if (!block) return;
        describe(block, description);
        start(block);
        host.writeOn(...slotOf(block));
      },
      keep: (description) => withBlock((block) => describe(block, description))(),
      leave: (isGivenUp) =>
        withBlock((block) => {
          if (isGivenUp) discard(block, true);
          else host.removed(...slotOf(block, 1), { returnCaret: true });
        })(),
      resized: layoutSoon,
      again: withBlock((block) => (describedAs(block) ? start(block) : setState(id, { status: 'ask' }))),
      stop() {
        host.stop(id);
        setState(id, { status: 'ask' });
      },
      remove: withBlock((block) => discard(block, true)),
    };
  }

  function start(block: HTMLElement): void {
    const id = block.getAttribute(PENDING_ID_ATTR)!;
    setState(id, { status: 'running', label: 'starting', startedAt: Date.now() });
    host.start(block);
  }

  function setState(id: string, next: PendingState): void {
    const before = states.get(id);
    // The person has stopped the job while this was on its way.
    if (before?.status === 'ask' && next.status === 'running' && next.jobId) return;
    const state = { ...next };
    if (next.status === 'running') state.startedAt ??= before?.startedAt ?? Date.now();
    else delete state.startedAt;
    if (!state.preview && before?.preview && (next.status === 'running' || next.status === 'done'))
      state.preview = before.preview;
    states.set(id, state);
    const block = blockWithPendingId(id);
    if (!block) return;
    // Whoever makes it elsewhere finds the place by its job.
    if (state.status !== 'elsewhere')
      keepJob(block, state.status === 'running' ? (state.jobId ?? before?.jobId) : undefined);
    if (state.status === 'running' || state.status === 'done') elementIds.set(id, getOrAssignElementId(block));
    const card = cards.get(id);
    if (card && before?.status === 'running' && state.status === 'running') {
      setPhase(card.el, state);
      if (state.preview && state.preview !== before.preview) showPreview(card.el, state.preview, true);
    } else draw(block);
    layoutSoon();
  }

  function discard(block: HTMLElement, isByPerson: boolean): void {
    const id = block.getAttribute(PENDING_ID_ATTR)!;
    const gone = withOwnBox(block);
    const [parent, index] = slotOf(gone);
    if (states.get(id)?.status === 'running') host.stop(id);
    states.delete(id);
    forget(id);
    if (isByPerson) landAsOneStep('Delete', () => gone.remove());
    else {
      const op = buildElementDeleteOp(gone);
      passOver(() => gone.remove());
      emitOperation(op);
    }
    host.removed(parent, index, isByPerson ? { returnCaret: true } : {});
  }

  function scan(): void {
    const seen = new Set<string>();
    for (const block of document.querySelectorAll<HTMLElement>(`[${PENDING_ATTR}]`)) {
      if (isOverlayElement(block)) continue;
      let id = block.getAttribute(PENDING_ID_ATTR);
      const job = block.getAttribute(PENDING_JOB_ATTR);
      if (job?.startsWith(MOTION_PREFIX) && block.nextElementSibling?.matches(FILM)) {
        discard(block, false);
        continue;
      }
      // A copy is another element, which nobody has asked for yet.
      if (!id || seen.has(id)) {
        id = newPendingId();
        changeQuietly(block, () => {
          block.setAttribute(PENDING_ID_ATTR, id!);
          block.removeAttribute(PENDING_JOB_ATTR);
        });
      }
      seen.add(id);
      // A colleague may have asked for it only after it was seen here.
      const isBegun = !states.has(id) && job !== null && block.hasAttribute(PENDING_JOB_ATTR);
      if (isBegun) {
        states.set(id, { status: 'running', label: 'waiting', startedAt: Date.now(), jobId: job });
        host.follow(id, job);
      }
      if (isBegun || !cards.has(id)) draw(block);
    }
    if (cards.size) layoutSoon();
  }

  const scanIfAny = () => {
    if (host.readOnly() || !document.querySelector(`[${PENDING_ATTR}]`)) {
      if (cards.size) layoutSoon();
      return;
    }
    ensureCss();
    sizes.observe(document.body);
    scan();
  };
  whenParsed(scanIfAny);
  onElementsAdded((el) => {
    // A film that has come takes its placeholder away.
    const concerns = `[${PENDING_ATTR}], ${FILM}`;
    if (el.matches(concerns) || el.querySelector(concerns)) scanIfAny();
  });
  // What is taken away changes the page's height or leaves a card without its placeholder.
  onChildrenChanged(() => {
    if (cards.size) layoutSoon();
  });
  addEventListener('resize', () => cards.size && layoutSoon());

  const open = (block: HTMLElement) => {
    scanIfAny();
    layout();
    revealBlock(block);
    if (describedAs(block)) start(block);
    else cards.get(block.getAttribute(PENDING_ID_ATTR)!)?.field?.focus();
  };

  return {
    create(options, place) {
      const onSlide = editingElement?.closest('[data-lumivex-slide]') != null;
      const el = createPendingElement(document, options, onSlide);
      if (!place(el)) return false;
      if (el.hasAttribute(PENDING_ATTR)) open(el);
      return true;
    },
    open,
    setState,
    start(pendingId) {
      const block = blockWithPendingId(pendingId);
      if (block) start(block);
    },
    landed(pendingId, options) {
      const el = landedFor(pendingId);
      elementIds.delete(pendingId);
      states.delete(pendingId);
      if (!el) return;
      settleLanded(el, { ...options, ensureRuntime: host.ensureRuntime });
      host.writeOn(...slotOf(el));
      layoutSoon();
    },
  };
}

function describe(block: HTMLElement, description: string): void {
  if (describedAs(block) === description) return;
  changeQuietly(block, () => {
    const caption = captionOf(block);
    if (caption) caption.textContent = description;
  });
}

function slotOf(block: HTMLElement, behind = 0): [parent: Element, index: number] {
  const parent = block.parentElement ?? document.body;
  return [parent, authoredChildren(parent).indexOf(block) + behind];
}

function keepJob(block: HTMLElement, jobId: string | undefined): void {
  if ((block.getAttribute(PENDING_JOB_ATTR) ?? undefined) === jobId) return;
  changeQuietly(block, () => {
    if (jobId) block.setAttribute(PENDING_JOB_ATTR, jobId);
    else block.removeAttribute(PENDING_JOB_ATTR);
  });
}

/** The page has it, but nobody takes it back by an undo. */
function changeQuietly(block: HTMLElement, change: () => void): void {
  passOver(change);
  emitOperation(buildElementReplaceOp(block, ''));
}
