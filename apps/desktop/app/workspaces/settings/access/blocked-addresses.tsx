// Addresses whose people don't get in by any code, link or domain.

import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { Row, Section } from '../../../core/kit/rows/rows.tsx';
import { ask } from '../../../core/service/ask.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { AccessDoor } from './use-access.ts';

/**
 * Lists the blocked addresses, each with a button to unblock it, and has a form to block another.
 * Both actions go through the door's `run` and are held back by its `busy`. Blocking fetches the
 * settings anew, while unblocking takes the address out of the list already here.
 */
export function BlockedAddresses({ door }: { door: AccessDoor }): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  const [field, setField] = useState('');
  const { access, busy, here, run, show, reload } = door;

  const block = (event: FormEvent): void => {
    event.preventDefault();
    const email = field.trim().toLowerCase();
    if (busy || !email) return;
    void run(async () => {
      await ask('POST /workspaces/:workspace/blocks', here, { body: { email }, noRetry: true });
      // The next one may be typed already.
      setField((now) => (now === field ? '' : now));
      // The field is emptied before this, because the address is blocked by now even if the reload
      // fails. The toast waits for the reload, so it comes when the new row can be seen.
      await reload();
      showToast(t('access.blocked'), { kind: 'success' });
    }, 'access.failed');
  };
  const unblock = (address: string) =>
    run(async () => {
      // The address fills the :email part of the path, next to the values that `here` brings for
      // the rest.
      const blocked = { ...here, email: address };
      await ask('DELETE /workspaces/:workspace/blocks/:email', blocked, { noRetry: true });
      // Runs only after the service agreed, so a refused request leaves the row standing.
      show({ blocks: access.blocks.filter(({ blockedEmail }) => blockedEmail !== address) });
    }, 'access.failed');

  return (
    <Section title={t('access.blocks')} testId="blocks">
      {access.blocks.map(({ blockedEmail }) => (
        <Row
          key={blockedEmail}
          title={blockedEmail}
          control={
            <Button disabled={busy} onClick={() => void unblock(blockedEmail)}>
              {t('access.unblock')}
            </Button>
          }
        />
      ))}
      <form onSubmit={block}>
        <Row
          stack
          labels={id}
          title={t('access.blockField')}
          sub={t('access.blockSub')}
          control={
            <>
              <input
                id={id}
                className="ds-field"
                dir="ltr"
                autoCapitalize="none"
                autoComplete="off"
                spellCheck={false}
                value={field}
                onChange={(event) => setField(event.target.value)}
              />
              <Button look="outline" type="submit" disabled={busy || !field.trim()}>
                {t('access.block')}
              </Button>
            </>
          }
        />
      </form>
    </Section>
  );
}
