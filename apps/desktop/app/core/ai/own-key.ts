// The person's own key for cloud AI, where the desktop program asks with it in place of the service.
import type { AIProvider, ProviderList } from '#shared/device-ai/providers.ts';
import { isElectron } from '../host/host.ts';

/** Whose model is asked with the person's own key; null when the service answers. */
export async function desktopUsesOwnKey(): Promise<AIProvider | null> {
  const { keySource, providers } = (await readProviders()) ?? {};
  const connected = providers?.find(({ status }) => status === 'Connected');
  return (keySource === 'BYOK' && connected?.provider) || null;
}

/** Null outside of the desktop program, and when it can't say. */
export async function readProviders(): Promise<ProviderList | null> {
  if (!isElectron()) return null;
  return window.veskarune.invoke('ai:listProviders').catch(() => null);
}
