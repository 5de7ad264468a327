/** Starts Vyr beside the writer. It hears keys before the editor does, so it starts first. */
import type { AiPartnerSetting } from '#shared/frame/frame-channels.ts';
import { PENDING_ATTR, PENDING_SOURCE_ATTR } from '#shared/page/making/pending-block.ts';
import { leaveDrawEdit } from '../canvas/drawing/reporting.ts';
import { __EDITOR_READONLY, __genInteractionLocked } from '../core/frame/frame-state.ts';
import { onHostMessage, postToHost } from '../core/frame/host-link.ts';
import { aiEditContextFor } from '../core/input/context-menu.ts';
import { provideAiPartner } from '../core/neighbours/ai-partner.ts';
import { showToast } from '../core/tool-kit/toast.ts';
import { editingElement } from '../editing/session/editing-state.ts';
import type { Surface } from './asking/state.ts';
import { initDocAutocomplete } from './autocomplete.ts';
import { installInsertMenu } from './insert-menu/install-insert-menu.ts';
import { installPendingBlocks } from './pending/install-pending.ts';
import { escapeInlineRun, leaveInline } from './placing/inline-object.ts';
import { installAiTarget, scheduleAiTarget } from './target/ai-target.ts';
import { editAtRange } from './target/caret-back.ts';
import { installLandedEdits } from './target/page-edit-landed.ts';
import { attachAiTextRange } from './target/selected-words.ts';
import { installWritingPlace } from './target/writing-place.ts';

/** What the shell has told last. */
export let aiSetting: AiPartnerSetting = { enabled: false, ai: false, pagePath: '', locale: 'en', rows: {} };

/**
 * Joins the parts of Vyr and hands them functions that read the current state. The shell's
 * settings come later by message; until then the defaults hold, with everything switched off.
 */
export function startAiPartner(): void {
  provideAiPartner({
    attachAiTextRange,
    scheduleAiTarget,
    leaveInline,
    escapeInlineRun,
    aiEditContextFor: (el) => aiEditContextFor(el, el, 0, 0),
  });
  installAiTarget(leaveDrawEdit);
  installLandedEdits();
  installWritingPlace();
  // The callback names autocomplete, which is declared further down, while autocomplete gets
  // openPending, which needs this result. That works as long as neither is called before both
  // exist.
  const pending = installPendingBlocks((block, typed, onRest, signal) => {
    const kind = block.getAttribute(PENDING_ATTR) ?? 'block';
    const source = block.getAttribute(PENDING_SOURCE_ATTR);
    const ask = { kind, ...(source && { source }), typed };
    // Suggestions arrive as full descriptions or as continuations; restOf turns both into what
    // goes behind the typed text.
    return autocomplete.suggestElements(ask, (text) => onRest(restOf(text, typed)), signal, block);
  });
  let isComposing = false;
  // Listening on the window in the capture phase sets the flag before handlers on inner elements
  // ask for it.
  addEventListener('compositionstart', () => (isComposing = true), true);
  addEventListener('compositionend', () => (isComposing = false), true);
  const autocomplete = initDocAutocomplete({
    // Asked anew at each call, so a page that becomes read-only or locked has no host from then
    // on, even with an element still in editing.
    editingHost: () => (__EDITOR_READONLY || __genInteractionLocked ? null : editingElement),
    surfaceOf,
    pagePath: () => aiSetting.pagePath,
    isComposing: () => isComposing,
    locale: () => aiSetting.locale,
    toast: (text) => showToast(text),
    boxesInserted: () => {},
    blocksInserted: () => {},
    editAt: editAtRange,
    openPending: (block) => pending.open(block),
    // Only switching off is told to the shell.
    preferenceChanged: (enabled) => {
      if (!enabled) postToHost('autocomplete:off');
    },
  });
  // The setting is passed as a function because the object is replaced with each message; a copy
  // taken here would stay at the defaults.
  installInsertMenu({ autocomplete, pending, setting: () => aiSetting, surfaceOf });
  onHostMessage('ai-partner:configure', (setting) => {
    // Stored before configure runs, so whatever reads pagePath or locale during that call gets the
    // new values.
    aiSetting = setting;
    autocomplete.configure({ enabled: setting.enabled, hasAi: setting.ai });
  });
}

/** A description may come whole, or as what is missing of it. */
function restOf(description: string, typed: string): string {
  // Case is ignored: with "A red" typed, "a red boat" gives " boat". With nothing typed the whole
  // description comes back.
  if (description.toLowerCase().startsWith(typed.toLowerCase())) return description.slice(typed.length);
  // A space is put between two words that would run together: "A red" and "boat" give " boat", but
  // ", old" stays as it is, as does anything after typed text that ends in a space.
  return typed && !/\s$/.test(typed) && !/^[\s.,;:!?]/.test(description) ? ` ${description}` : description;
}

/**
 * The exclusions come first, so code or a form inside a slide has no surface either. closest also
 * tests the host itself.
 */
function surfaceOf(host: Element): Surface | null {
  if (host.closest('[data-lx-sheet], form, pre, code')) return null;
  if (host.closest('[data-lumivex-slide]')) return 'deck';
  return host.closest('[data-lx-doc-tab]') ? 'doc' : 'page';
}
