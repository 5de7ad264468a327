/** Starts Vyr beside the writer. It hears keys before the editor does, so it starts first. */
import type { AiPartnerSetting } from '#shared/frame/frame-channels.ts';
import { __EDITOR_READONLY } from '../core/frame/frame-state.ts';
import { onHostMessage, postToHost } from '../core/frame/host-link.ts';
import { showToast } from '../core/tool-kit/toast.ts';
import { editingElement } from '../editing/session/editing-state.ts';
import type { Surface } from './asking/state.ts';
import { initDocAutocomplete } from './autocomplete.ts';

/** What the shell has told last. */
export let aiSetting: AiPartnerSetting = { enabled: false, ai: false, pagePath: '', locale: 'en', rows: {} };

export function startAiPartner(): void {
  let isComposing = false;
  addEventListener('compositionstart', () => (isComposing = true), true);
  addEventListener('compositionend', () => (isComposing = false), true);
  const autocomplete = initDocAutocomplete({
    editingHost: () => (__EDITOR_READONLY ? null : editingElement),
    surfaceOf,
    pagePath: () => aiSetting.pagePath,
    isComposing: () => isComposing,
    toast: (text) => showToast(text),
    boxesInserted: () => {},
    blocksInserted: () => {},
    preferenceChanged: (enabled) => {
      if (!enabled) postToHost('autocomplete:off');
    },
  });
  onHostMessage('ai-partner:configure', (setting) => {
    aiSetting = setting;
    autocomplete.configure({ enabled: setting.enabled, hasAi: setting.ai });
  });
}

function surfaceOf(host: Element): Surface | null {
  if (host.closest('[data-lx-sheet], form, pre, code')) return null;
  if (host.closest('[data-lumivex-slide]')) return 'deck';
  return host.closest('[data-lx-doc-tab]') ? 'doc' : 'page';
}
