// The end of an account. Typing its address is the confirmation, or the person's name where it has none.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { Section } from '../../core/kit/rows/rows.tsx';
import { ask } from '../../core/service/ask.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { AccountSettingsHost } from './settings-host.ts';
import { refusalWords } from './use-profile.ts';

interface DangerSectionProps {
  person: { email?: string | null; displayName?: string | null } | null;
  host: Pick<AccountSettingsHost, 'endAccount'>;
}

export function DangerSection({ person, host }: DangerSectionProps): ReactNode {
  const email = (person?.email || person?.displayName || '').trim();
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  const id = useId();
  const isMeant = email !== '' && typed.trim().toLowerCase() === email.toLowerCase();
  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (!isMeant || isBusy) return;
    setBusy(true);
    setProblem('');
    try {
      const options = { credentials: 'include', noRetry: true, silent: true } as const;
      await host.endAccount(() => ask('DELETE /account', {}, options));
    } catch (error) {
      setProblem(refusalWords(error) ?? t('settings.deleteFailed'));
      setBusy(false);
    }
  };
  return (
    <Section title={t('settings.deleteTitle')}>
      <form className="st-danger" onSubmit={(event) => void submit(event)}>
        <p>{t('settings.deleteBody')}</p>
        <label htmlFor={id}>{t('settings.deleteConfirm', { email })}</label>
        <input
          id={id}
          className="ds-field"
          dir="auto"
          autoComplete="off"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <p role="alert" className="ds-problem">
          {problem}
        </p>
        <Button type="submit" look="danger" disabled={!isMeant} busy={isBusy} testId="delete-account">
          {t('settings.delete')}
        </Button>
      </form>
    </Section>
  );
}
