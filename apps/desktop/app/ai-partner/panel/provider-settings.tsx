// Where a person gives the program a key of their own for the AI of a provider.
import { ExternalLink } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { AI_PROVIDERS, type AIKeySource, type AIProvider } from '#shared/device-ai/providers.ts';
import { readProviders } from '../../core/ai/own-key.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

interface ProviderRow {
  isConnected: boolean;
  apiKey: string;
  loading: boolean;
  error: string | null;
  /** What the provider's page leaves to be done. */
  note: string | null;
}

const NEW_ROW: ProviderRow = { isConnected: false, apiKey: '', loading: false, error: null, note: null };

export function AIProviderSettings({ onProviderStatusChange }: { onProviderStatusChange?(): void }): ReactNode {
  const { t } = useTranslation();
  const [rows, setRows] = useState<Partial<Record<AIProvider, ProviderRow>>>({});
  const rowOf = (provider: AIProvider) => rows[provider] ?? NEW_ROW;
  const change = (provider: AIProvider, to: Partial<ProviderRow>) =>
    setRows((now) => ({ ...now, [provider]: { ...(now[provider] ?? NEW_ROW), ...to } }));

  const [source, setSource] = useState<AIKeySource>('Veskarune');
  const isAnyConnected = Object.values(rows).some(({ isConnected }) => isConnected);
  useEffect(() => {
    void readProviders().then((known) => {
      if (!known) return;
      setSource(known.keySource);
      for (const { provider, status } of known.providers)
        if (status === 'Connected')
          setRows((now) => ({ ...now, [provider]: { ...(now[provider] ?? NEW_ROW), isConnected: true } }));
    });
  }, []);
  const use = async (wanted: AIKeySource) => {
    const { success } = await window.veskarune.invoke('ai:setKeySource', wanted);
    if (success) setSource(wanted);
  };

  async function ask(
    provider: AIProvider,
    failed: string,
    call: () => Promise<Partial<ProviderRow>>,
  ): Promise<void> {
    change(provider, { loading: true, error: null, note: null });
    try {
      change(provider, { loading: false, ...(await call()) });
    } catch (error) {
      change(provider, { loading: false, error: (error as Error).message || t(failed) });
    }
  }

  const connect = (provider: AIProvider) => {
    const apiKey = rowOf(provider).apiKey.trim();
    if (!apiKey) return;
    void ask(provider, 'aiProviderSettings.connectionFailed', async () => {
      const answer = await window.veskarune.invoke('ai:connectProvider', { provider, apiKey });
      if (!answer.success) return { error: answer.error ?? t('aiProviderSettings.connectionFailed') };
      // Whoever brings a key wants it used.
      await use('BYOK');
      onProviderStatusChange?.();
      return { isConnected: true, apiKey: '' };
    });
  };
  /** Closing that page connects nothing: the key still has to come here. */
  const openConsole = (provider: AIProvider) =>
    void ask(provider, 'aiProviderSettings.loginFailed', async () => {
      const answer = await window.veskarune.invoke('ai:oauthLogin', { provider });
      if (!answer.success) return { error: answer.error ?? t('aiProviderSettings.loginFailed') };
      return { note: t('aiProviderSettings.enterKey') };
    });

  return (
    <ul className="vyp-providers" aria-label={t('aiProviderSettings.title')}>
      {AI_PROVIDERS.map((provider) => {
        const row = rowOf(provider);
        const name = t(`aiProviderSettings.${provider}`);
        return (
          <li key={provider}>
            <form
              onSubmit={(event) => {
                event.preventDefault();
                connect(provider);
              }}
            >
              <strong>{name}</strong>
              {row.isConnected && <small>{t('aiProviderSettings.connected')}</small>}
              <input
                className="ds-field"
                type="password"
                autoComplete="off"
                aria-label={t('aiProviderSettings.key', { name })}
                placeholder={t('aiProviderSettings.key', { name })}
                value={row.apiKey}
                onChange={(event) => change(provider, { apiKey: event.target.value })}
              />
              <Button type="submit" look="outline" busy={row.loading} disabled={!row.apiKey.trim()}>
                {t('aiProviderSettings.connect')}
              </Button>
              <Button onClick={() => openConsole(provider)} disabled={row.loading}>
                <ExternalLink size={15} aria-hidden="true" />
                {t('aiProviderSettings.getKey')}
              </Button>
              {(row.error || row.note) && (
                <p role="status" className={row.error ? 'vyp-error' : 'vyp-note'}>
                  {row.error ?? row.note}
                </p>
              )}
            </form>
          </li>
        );
      })}
      {isAnyConnected && (
        <li>
          <label>
            <input
              type="checkbox"
              checked={source === 'BYOK'}
              onChange={(event) => void use(event.target.checked ? 'BYOK' : 'Veskarune')}
            />
            {t('aiProviderSettings.use')}
          </label>
        </li>
      )}
    </ul>
  );
}
