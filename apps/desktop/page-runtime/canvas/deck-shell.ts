/**
 * The page as a row of slides or tabs, of which one is on stage. The shell is worked out anew whenever it is asked for,
 * so nobody has to keep it in step with the page.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import {
  getVisualContract,
  PRESENTATION_ROOT_ATTR,
  PRESENTATION_V1,
  VISUAL_CONTRACT_ATTR,
} from '#shared/page/format/visual-contracts.ts';
import { frameLog } from '../core/frame/frame-log.ts';
import { __EDITOR_MODE_DETECT__, deckShellOn, docShellOn } from '../core/frame/frame-state.ts';
import { postToHost } from '../core/frame/host-link.ts';
import { chromeStyle, isOverlayElement } from '../core/frame/runtime-chrome.ts';
import { sendDeckState } from '../core/frame/shell-settings.ts';
import { onChildrenChanged } from '../core/hygiene/page-watch.ts';
import { clearMultiSelection } from '../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../core/multi-selection/selected-elements.ts';
import type { DeckShell as Shell } from '../core/neighbours/canvas.ts';
import { documents } from '../core/neighbours/documents.ts';
import { textEditing } from '../core/neighbours/text-editing.ts';
import { deselectElement } from '../core/selection/element-selection.ts';
import { selectedElement } from '../core/selection/selected-element.ts';
import { hushMedia } from '../deck-player/left-media.ts';
import { reportReadingSoon } from '../documents/reading-report.ts';
import { markDocPaperEntry } from '../documents/writing-surface.ts';
import { ensureDeckPlaceholderCss, hydratePlaceholderBoxes } from './deck/placeholders.ts';
import { clearStageChain, OFF_STAGE_ATTR, stampStageChain } from './deck/stage-chain.ts';

export interface DeckShell extends Shell {
  /** What new slides or tabs begin as. */
  skeletons: { id: string; html: string }[];
}

export const ON_STAGE_ATTR = 'data-lxp-on-stage';

/** The page's shell, or null when it has none or is not edited through it at the moment. */
export function resolveDeckShell(): DeckShell | null {
  if (!__EDITOR_MODE_DETECT__ || !(docShellOn || deckShellOn)) return null;
  try {
    const declared = document.querySelector<HTMLElement>(`[${VISUAL_CONTRACT_ATTR}]`);
    const named = getVisualContract(declared?.getAttribute(VISUAL_CONTRACT_ATTR));
    const older = named ? null : document.querySelector<HTMLElement>(`[${PRESENTATION_ROOT_ATTR}]`);
    const contract = named ?? (older?.querySelector('[data-lumivex-slide]') ? PRESENTATION_V1 : null);
    const root = named ? declared : older;
    const profile = contract?.editorProfile;
    if (!contract || !root || !profile?.shell) return null;
    if (!(profile.shell.navigator === 'tabs' ? docShellOn : deckShellOn)) return null;
    return { root, profile, shell: profile.shell, skeletons: contract.genSkeleton ?? [] };
  } catch {
    return null;
  }
}

/** The slides or tabs, in document order. */
export function containersOf(shell: Shell): HTMLElement[] {
  return [...shell.root.querySelectorAll<HTMLElement>(shell.profile.container)];
}

/** The slide or tab that the person is looking at: the one whose visible part is nearest to the window's middle. */
export function deckActiveIndex(shell: Shell): number {
  const containers = containersOf(shell);
  const shown = containers.filter((el) => !el.hidden && getComputedStyle(el).display !== 'none');
  const candidates = shown.length ? shown : containers;
  const middle = innerHeight / 2;
  const far = (el: HTMLElement) => {
    const { top, bottom } = el.getBoundingClientRect();
    const from = Math.max(top, 0);
    const to = Math.min(bottom, innerHeight);
    return Math.abs((to > from ? from + to : top + bottom) / 2 - middle);
  };
  const distances = candidates.map((el) => (candidates.length > 1 ? far(el) : 0));
  const nearest = candidates[distances.indexOf(Math.min(...distances))];
  return nearest ? containers.indexOf(nearest) : 0;
}

/** Puts one slide or tab on stage. */
export function deckStage(shell: Shell, index: number): void {
  const containers = containersOf(shell);
  const chosen = containers[index];
  if (!chosen) return;
  const before = containers.findIndex((el) => el.hasAttribute(ON_STAGE_ATTR));
  for (const el of containers) {
    if (el === chosen) el.setAttribute(ON_STAGE_ATTR, '1');
    else el.removeAttribute(ON_STAGE_ATTR);
  }
  if (before !== index) leaveOtherSlides(chosen, containers[before]);
  markDocPaperEntry(chosen, before, index);
  if (chosen.hasAttribute('data-lx-doc-tab')) reportReadingSoon();
  // To ask for this has the page laid out. Before there is a first one on stage, nothing has scrolled.
  if (hasStaged) chosen.scrollTop = 0;
  hasStaged = true;
  deckActiveReported = index;
  staged = chosen;
  lost = null;
}

/** Nothing stays in hand that is out of sight: keys would change it there. Nor does it go on sounding. */
function leaveOtherSlides(slide: HTMLElement, left: HTMLElement | undefined): void {
  if (!slide.matches('[data-lumivex-slide]')) return;
  if (left) hushMedia(left);
  const isElsewhere = (el: Element | null | undefined) => el?.isConnected === true && !slide.contains(el);
  if (isElsewhere(textEditing.editingElement())) textEditing.stopTextEditing();
  if (multiSelectedElements.some(isElsewhere)) clearMultiSelection();
  if (isElsewhere(selectedElement)) deselectElement();
}

/** Answers whether the slide or tab that holds the element wasn't on stage. */
export function stagePartOf(el: Element): boolean {
  const shell = resolveDeckShell();
  const containers = shell?.shell.paging === 'stage' ? containersOf(shell) : [];
  const index = containers.findLastIndex((part) => part.contains(el));
  if (index < 0 || containers.some((part) => part.contains(el) && part.hasAttribute(ON_STAGE_ATTR)))
    return false;
  deckStage(shell!, index);
  return true;
}

/** Goes to the top of the slide or tab with this place; one that is on stage already stays as it is. */
export function deckGoTo(index: number): void {
  const shell = resolveDeckShell();
  if (!shell) return;
  if (!containersOf(shell)[index]?.hasAttribute(ON_STAGE_ATTR)) {
    deckStage(shell, index);
    scrollTo({ top: 0, behavior: 'instant' });
  }
  refreshDeckShell();
}

/** Runs whenever the person has scrolled to another slide. */
export function onDeckActive(run: () => void): void {
  activeListeners.push(run);
}

/** Brings paging, the stage and the reports up to date with the page. */
export function refreshDeckShell(): void {
  if (!__EDITOR_MODE_DETECT__) return;
  const shell = resolveDeckShell();
  applyDeckPaging(shell);
  if (!shell) return;
  const containers = containersOf(shell);
  if (shell.shell.unit === 'slide') {
    ensureDeckPlaceholderCss();
    for (const slide of containers) {
      try {
        hydratePlaceholderBoxes(slide);
      } catch (error) {
        frameLog.warn('[deck] a slide has no prompts:', String(error).slice(0, 120));
      }
    }
  }
  if (shell.shell.paging === 'stage' && containers.length) keepOnStage(shell, containers);
  sendDeckState(shell);
  if (shell.shell.navigator === 'tabs') reportReadingSoon();
  documents.schedulePagination();
  documents.armDocumentWritingSurface(true);
  watchScroll();
}

/**
 * The slide or tab on stage may be gone. Where somebody else has moved it, it comes back a moment later, as another element: then it
 * is on stage again, unless the person has gone on by then.
 */
function keepOnStage(shell: Shell, containers: readonly HTMLElement[]): void {
  const isEmpty = !containers.some((el) => el.hasAttribute(ON_STAGE_ATTR));
  const id = isEmpty ? staged && elementIdOf(staged) : lost && performance.now() < lost.until ? lost.id : null;
  const moved = id ? containers.findIndex((el) => elementIdOf(el) === id) : -1;
  if (moved >= 0) deckStage(shell, moved);
  else if (isEmpty) {
    deckStage(shell, Math.min(Math.max(deckActiveReported, 0), containers.length - 1));
    if (!id) return;
    lost = { id, until: performance.now() + MOVED_WITHIN_MS };
    for (const act of ['pointerdown', 'input']) addEventListener(act, goOnHere, { capture: true, once: true });
  }
}

/** Whoever has pressed somewhere may be writing there by now, and whoever works by keyboard writes without a press. */
function goOnHere(): void {
  lost = null;
}

/** Shows one slide or tab at a time; without a shell the page shows itself as it is. */
export function applyDeckPaging(shell: Shell | null): void {
  const staged = shell?.shell.paging === 'stage' ? shell.profile.container : null;
  if (!staged && !document.getElementById(PAGING_STYLE_ID)) return;
  // What an author puts around a document belongs to its paper.
  if (shell?.shell.unit === 'slide') stampStageChain(shell.root, containersOf(shell));
  else clearStageChain();
  // A slide is seen with the slides within it, and those with the one around them.
  const isNested = staged && shell!.root.querySelector(`${staged} ${staged}`);
  const seen = `[${ON_STAGE_ATTR}]${isNested ? `, [${ON_STAGE_ATTR}] *, :has([${ON_STAGE_ATTR}])` : ''}`;
  const hidden = `${staged}:not(${seen}), [${OFF_STAGE_ATTR}]`;
  chromeStyle(PAGING_STYLE_ID, 'deck-paging', staged ? `${hidden} { display: none !important; }` : '');
}

/** Keeps the shell up to date while slides and tabs come and go. */
export function installDeckShell(): void {
  if (!__EDITOR_MODE_DETECT__) return;
  let waiting = false;
  const follow = (records: readonly MutationRecord[]) => {
    if (waiting || records.every(leavesShellAlone)) return;
    waiting = true;
    queueMicrotask(() => {
      waiting = false;
      try {
        refreshDeckShell();
      } catch {
        // The next change of the page tries again.
      }
    });
  };
  const start = () => {
    refreshDeckShell();
    onChildrenChanged(follow);
  };
  if (document.readyState === 'complete') start();
  else addEventListener('load', start, { once: true });
}

const PAGING_STYLE_ID = 'lx-deck-paging';
const MOVED_WITHIN_MS = 3000;

const activeListeners: (() => void)[] = [];
let deckActiveReported = 0;
let staged: HTMLElement | null = null;
/** What was on stage until it went without the person's doing. */
let lost: { id: string; until: number } | null = null;
let hasStaged = false;
let scrollWatched = false;

/** What is written in a tab, and what the runtime itself draws, changes nothing about which tabs there are. */
function leavesShellAlone({ target, addedNodes, removedNodes }: MutationRecord): boolean {
  // What left the page is told by the record of where it stood.
  if (!document.body.contains(target) || isOverlayElement(target)) return true;
  if ((target as Element).closest?.('[data-lx-doc-tab], [data-lx-sheet-tab]')) return true;
  return [...addedNodes, ...removedNodes].every((node) => !(node instanceof Element) || isOverlayElement(node));
}

function watchScroll(): void {
  if (scrollWatched) return;
  scrollWatched = true;
  let frame = 0;
  const report = () => {
    frame = 0;
    const shell = resolveDeckShell();
    if (!shell) return;
    const index = deckActiveIndex(shell);
    if (index === deckActiveReported) return;
    deckActiveReported = index;
    postToHost('deck:active', { index });
    for (const run of activeListeners) run();
  };
  const onScroll = () => {
    if (!frame) frame = requestAnimationFrame(report);
  };
  document.addEventListener('scroll', onScroll, { capture: true, passive: true });
}
