// Whoever publishes is named on what they publish. As long as the service has only guessed their name, they are asked.
import { X } from 'lucide-react';
import { type FormEvent, type ReactNode, useEffect, useId, useState } from 'react';
import { saveName } from '../../accounts/profile/save-profile.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { enter } from '../../core/kit/skeletons/skeleton.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';

/** The display name to confirm; null when there is nothing to ask. */
export type NameAsk = string | null;

const log = createLogger('publish');

/**
 * Asks the service once, when the component appears, and holds the answer until done() clears it.
 * Only local state is cleared, so a later mount asks again.
 */
export function usePublishNameCheck(): { ask: NameAsk; done(): void } {
  const [ask, setAsk] = useState<NameAsk>(null);
  useEffect(() => {
    // The answer can come after the component has gone; then it is dropped.
    let isOpen = true;
    nameToConfirm().then((name) => isOpen && setAsk(name));
    return () => {
      isOpen = false;
    };
  }, []);
  return { ask, done: () => setAsk(null) };
}

/**
 * A failed request becomes null, so the caller needs no catch and shows no question.
 */
async function nameToConfirm(): Promise<NameAsk> {
  try {
    const options = { credentials: 'include', silent: true } as const;
    const account = await ask('GET /auth/me', {}, options);
    // Guests are not asked, and an account that has the flag but no display name gives null too.
    return account?.nameToConfirm === true && account.isGuest !== true ? (account.displayName ?? null) : null;
  } catch (error) {
    // An error with a status is passed over in silence; only one without a status gets a log
    // entry.
    if (!statusOf(error)) log.warn('[publish-name-check] /auth/me failed — not asking');
    return null;
  }
}

export function NameQuestion(props: {
  name: string;
  /** The address of the person's workspace can follow from their name. */
  whileMoving?<T>(save: () => Promise<T>): Promise<T>;
  onDone(): void;
}): ReactNode {
  // Without a wrapper from the host, the name is saved directly.
  const { name, whileMoving = (save) => save(), onDone } = props;
  const { t } = useTranslation();
  const id = useId();
  const [value, setValue] = useState(name);
  const [state, setState] = useState<'asked' | 'saving' | 'failed'>('asked');

  async function save(event: FormEvent): Promise<void> {
    event.preventDefault();
    const chosen = value.trim();
    // An empty name, or a second submit while the first is still saving, ends here.
    if (!chosen || state === 'saving') return;
    setState('saving');
    const requests = { apiRoot: apiBase(), headers: credentialHeaders() };
    // The last argument tells whether the name differs from the proposed one: with "Ada" proposed,
    // " Ada " is trimmed and gives false, while "Ada L." gives true. A rejected save becomes null
    // and so ends as failed, like an answer that isn't ok.
    const saved = await whileMoving(() => saveName(requests, chosen, chosen !== name)).catch(() => null);
    // After success the state stays at saving, which keeps the button busy until the parent takes
    // the question away in onDone.
    if (saved?.ok) onDone();
    else setState('failed');
  }
  return (
    <section className="pb-name" aria-label={t('publish.name.title')}>
      <div className="pb-name-head">
        <span className="pb-dot" aria-hidden="true" />
        <span>{t('publish.name.title')}</span>
        <IconButton label={t('common.dismiss')} onClick={onDone}>
          <X size={16} />
        </IconButton>
      </div>
      <form onSubmit={save}>
        <p {...enter(0)}>{t('publish.name.lede')}</p>
        <label htmlFor={id} {...enter(1)}>
          {t('publish.name.label')}
        </label>
        <div {...enter(2, 'pb-name-row')}>
          <input
            id={id}
            className="ds-field"
            dir="auto"
            autoComplete="name"
            maxLength={60}
            value={value}
            onChange={(event) => setValue(event.target.value)}
          />
          <Button type="submit" look="primary" busy={state === 'saving'} disabled={!value.trim()}>
            {t(value.trim() === name ? 'publish.name.keep' : 'publish.name.save')}
          </Button>
        </div>
        {state === 'failed' && <p role="alert">{t('publish.name.failed')}</p>}
      </form>
    </section>
  );
}
