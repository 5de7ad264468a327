// Whether Vyr suggests the next words while the person writes. The choice is kept in the account, and shows at once.
import { useEffect } from 'react';
import { loadAhead } from '../../core/boot/deploy-resilience.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { createStore, useStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

const ROUTE = '/api/v1/ai/doc-autocomplete/preference';
const OFF_KEY = 'lx_writing_suggestions_off';

interface Setting {
  /** Null while nobody knows. */
  enabled: boolean | null;
  /** Whether this person can have suggestions at all. */
  available: boolean | null;
  /** The last load has failed. */
  failed: boolean;
}

const log = createLogger('writing-suggestions');
const setting = createStore<Setting>({ enabled: null, available: null, failed: false });
let loading: Promise<void> | null = null;

export function writingSuggestionsEnabled(): boolean {
  return setting.get().enabled ?? true;
}

/** Once it is known, nobody is asked again; whoever asks meanwhile waits for the same answer. */
export function loadWritingSuggestions(): Promise<void> {
  if (setting.get().enabled !== null) return Promise.resolve();
  loading ??= load().finally(() => {
    loading = null;
  });
  return loading;
}

/** A change that can't be kept is taken back, and the person hears of it. */
export function setWritingSuggestions(enabled: boolean): Promise<void> {
  if (!enabled && setting.get().enabled !== false) {
    void loadAhead(async () => {
      const { trackEditorAi } = await import('../../core/analytics/editor-ai-census.ts');
      trackEditorAi({ feature: 'autocomplete', action: 'turned_off' });
    });
  }
  return keep(enabled);
}

/** The person turned them off in the page, which has counted that. There they stay off, whatever the service answers. */
export function noteSuggestionsOff(): Promise<void> {
  return keep(false, false);
}

async function keep(enabled: boolean, before = setting.get().enabled): Promise<void> {
  publish(enabled);
  if (isLocalContext()) {
    // Without an account the choice is this device's.
    if (enabled) deviceStorage()?.removeItem(OFF_KEY);
    else deviceStorage()?.setItem(OFF_KEY, '1');
    return;
  }
  try {
    const response = await request({ method: 'PUT', body: JSON.stringify({ enabled }) });
    if (!response.ok) throw new Error(String(response.status));
  } catch (error) {
    log.warn('save failed', String(error).slice(0, 120));
    if (before === null || before === enabled) return;
    publish(before);
    showToast(t('activity.notKept'), { kind: 'error' });
  }
}

export function useWritingSuggestions(): [isOn: boolean, set: (isOn: boolean) => void] {
  const isOn = useStore(setting, (now) => now.enabled ?? true);
  useEffect(() => void loadWritingSuggestions(), []);
  return [isOn, (next) => void setWritingSuggestions(next)];
}

/** Null while it isn't known; false also when it couldn't be asked. */
export function useWritingSuggestionsKnown(active: boolean): boolean | null {
  const now = useStore(setting);
  useEffect(() => {
    if (active) void loadWritingSuggestions();
  }, [active]);
  if (now.failed) return false;
  return now.enabled === null ? null : now.enabled && now.available !== false;
}

async function load(): Promise<void> {
  if (isLocalContext()) {
    publish(deviceStorage()?.getItem(OFF_KEY) !== '1');
    return;
  }
  try {
    const response = await request({});
    const answer = response.ok ? ((await response.json()) as Partial<Setting>) : {};
    setting.update((now) => ({
      available: typeof answer.available === 'boolean' ? answer.available : now.available,
      enabled: typeof answer.enabled === 'boolean' ? answer.enabled : now.enabled,
      failed: typeof answer.enabled !== 'boolean',
    }));
  } catch (error) {
    setting.update((now) => ({ ...now, failed: true }));
    log.warn('load failed', String(error).slice(0, 120));
  }
}

function publish(enabled: boolean): void {
  setting.update((now) => ({ ...now, enabled }));
}

function request(options: RequestInit): Promise<Response> {
  return fetch(apiUrl(ROUTE), {
    credentials: 'include',
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    ...options,
  });
}
