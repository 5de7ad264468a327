/** Joins the linked values to the page's editing, and to the shell's messages about them. */
import { normalizePageIntelChange } from '#shared/documents/intelligence/items.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { __asInternal, elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { isInline } from '../../core/hover/text-block.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { provideDocuments } from '../../core/neighbours/documents.ts';
import { recordSteps } from '../../core/operations/record-edit.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { suggestingAs } from '../../editing/review/suggestions.ts';
import { beforeTypingLeaves } from '../../editing/session/live-typing.ts';
import { caretContextFor } from '../../editing/session/text-hosts.ts';
import { besideTyping } from '../../editing/session/text-session.ts';
import { followTypingPrefs } from '../../editing/session/typing-preferences.ts';
import type { LinkedValuesHost, RecordedBlock } from './host.ts';
import { NOT_WRITTEN } from './linkable-text.ts';
import { initLinkedValues, type LinkedValuesApi } from './linked-values.ts';

/** The linked values of this page; null until they are installed. */
export let __linkedValues: LinkedValuesApi | null = null;

export function installLinkedValues(): void {
  __linkedValues?.dispose();
  const linked = initLinkedValues(HOST);
  __linkedValues = linked;
  provideDocuments({ refreshLook: linked.refreshLook });
  followTypingPrefs(({ linkedLook }) => linked.setLook(linkedLook));
  afterHistoryStep(linked.forgetSession);
  beforeTypingLeaves(linked.endSession);
  onHostMessage('linked:apply', ({ req, plan }) => answerPlan(req, plan));
  onHostMessage('linked:unlink', ({ vars, pairs }) => {
    const unlinks = () => !__EDITOR_READONLY && linked.unlink(idsOf(vars), idsOf(pairs)) > 0;
    guarded('unlink', 'nothing to unlink', unlinks);
  });
  onHostMessage('linked:reveal', ({ id, pairId, index }) => {
    guarded('reveal', 'not on the page', () =>
      linked.reveal({
        ...(isId(id) && { id }),
        ...(isId(pairId) && { pairId }),
        index: Number.isInteger(index) ? index! : 0,
      }),
    );
  });
}

const HOST: LinkedValuesHost = {
  recorded: (el) => editableBlockOf(el) ?? el,
  commit,
  besideTyping,
  toast: showToast,
  blockOf: editableBlockOf,
  suggesting: () => suggestingAs !== null,
  readOnly: () => __EDITOR_READONLY,
  scrollIntoView: (el, options) => __asInternal(() => el.scrollIntoView(options)),
};

/** A block inside another one of the list is part of that one's markup. */
function commit(entries: readonly RecordedBlock[], label?: string): void {
  const steps = entries
    .filter(({ el }) => el.isConnected && !entries.some((other) => other.el !== el && other.el.contains(el)))
    .map(({ el, before }) => buildElementReplaceOp(el, before, label));
  recordSteps(steps, label);
}

function editableBlockOf(node: Node): HTMLElement | null {
  const el = elementOf(node) as HTMLElement | null;
  if (!el || isOverlayElement(el) || el.closest(NOT_WRITTEN)) return null;
  const host = caretContextFor(el)?.container ?? document.body;
  if (!host.contains(el) || el === document.body) return null;
  let block = el;
  while (block !== host && block.parentElement && block.parentElement !== document.body && isInline(block)) {
    block = block.parentElement;
  }
  return block;
}

function answerPlan(req: unknown, plan: unknown): void {
  const answer = { req: typeof req === 'string' ? req.slice(0, 60) : '', ok: false };
  let ids: { vars: string[]; pairs: string[] } = { vars: [], pairs: [] };
  try {
    const change = normalizePageIntelChange({ kind: 'link', link: plan, prompt: 'link' });
    if (change?.kind === 'link' && __linkedValues && !__EDITOR_READONLY) {
      ids = __linkedValues.applyPlan(change.link);
      answer.ok = true;
    }
  } catch (error) {
    console.warn('[linked-apply] failed', String(error).slice(0, 160));
  }
  postToHost('linked:applied', { ...answer, ...ids });
}

/** The shell may have read the page before it changed. */
function guarded(action: 'unlink' | 'reveal', nothing: string, run: () => boolean): void {
  try {
    if (!run()) {
      const since = action === 'unlink' ? 'the page changed since' : 'it changed since';
      console.warn(`[linked-${action}] ${nothing} — ${since}`);
    }
  } catch (error) {
    console.warn(`[linked-${action}] failed`, String(error).slice(0, 160));
  }
}

function idsOf(list: unknown): string[] {
  return Array.isArray(list) ? list.filter(isId).slice(0, 40) : [];
}

function isId(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && value.length < 120;
}
