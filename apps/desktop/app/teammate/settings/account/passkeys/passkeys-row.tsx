// The account's passkeys in the settings.
import { type ReactNode, useState } from 'react';
import type { PasskeyRow } from '#shared/service/passkeys.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Unread } from '../../../../core/kit/notices/unread.tsx';
import { Section } from '../../../../core/kit/rows/rows.tsx';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import { session } from '../../../../core/session/session.ts';
import { useStore } from '../../../../core/store.ts';
import { formatDate } from '../../../../core/words/dates.ts';
import { passkeySupport } from '../../../devices/passkeys/passkey-support.ts';
import type { StepContext } from '../../stack/step-context.ts';
import { KeyIcon } from '../../you/glyphs.tsx';
import { SettingRow } from '../../you/setting-row.tsx';
import { SureRow } from '../sure-row.tsx';
import { type Passkeys, usePasskeys } from './use-passkeys.ts';

/**
 * Lists the passkeys with a row for adding one beneath. The sign-in sheet is rendered here too,
 * since adding and removing may have to wait for it.
 */
export function PasskeysRow({ ctx }: { ctx: StepContext }): ReactNode {
  const { t } = ctx;
  const userId = useStore(session, ({ user }) => user?.id ?? null);
  const support = useAnswer('tm-passkey', 'support', () => passkeySupport(), '').answer;
  // Only a clear `false` means the phone. While support is still being read, or couldn't be, a new
  // passkey is meant for this device.
  const passkeys = usePasskeys(ctx, userId, support?.platform === false ? 'phone' : 'device');
  const { rows, read, add, signIn } = passkeys;
  // An empty failure means that the service has no passkeys to offer. It falls through to the next
  // check and shows nothing, instead of a retry that wouldn't help.
  if (!rows && read.failure) {
    return (
      <Section title={t('teammateStandalone.passkey.title')}>
        <Unread {...read} />
      </Section>
    );
  }
  // Passkeys that exist are listed even in a browser that can't make any, so that they can still
  // be removed.
  if (!rows || (rows.length === 0 && !support?.webauthn)) return null;
  const addButton = support?.webauthn && (
    <Button look="outline" busy={add.isBusy} testId="passkey-add" onClick={() => void add.run()}>
      {t('teammateStandalone.passkey.add')}
    </Button>
  );
  return (
    <Section title={t('teammateStandalone.passkey.title')} testId="passkeys">
      {rows.map((row) => (
        <OnePasskey key={row.id} ctx={ctx} row={row} passkeys={passkeys} />
      ))}
      <SettingRow
        title={t('teammateStandalone.passkey.more')}
        sub={add.failure ? <span role="alert">{add.failure}</span> : t('teammateStandalone.passkey.line')}
        control={addButton}
      />
      {signIn}
    </Section>
  );
}

interface OneProps {
  ctx: StepContext;
  row: PasskeyRow;
  passkeys: Passkeys;
}

/**
 * One passkey, or the question whether to remove it, in the same place.
 */
function OnePasskey({ ctx, row: { id, createdAt }, passkeys: { remove, newId } }: OneProps): ReactNode {
  const { t } = ctx;
  /** Null before the question was asked. */
  const [isRemoving, setRemoving] = useState<boolean | null>(null);
  const title = t('teammateStandalone.passkey.one');
  // The question replaces the row, so its button leaves the page and loses the focus. Ending the
  // question sets `false`, not null, and the button that returns takes the focus. On the first
  // render the state is null and nothing is focused.
  if (isRemoving) {
    return (
      <SureRow
        ctx={ctx}
        title={t('teammateStandalone.passkey.removeTitle')}
        sub={t('teammateStandalone.passkey.removeLine')}
        go={t('teammateStandalone.passkey.remove')}
        action={{ ...remove, run: () => remove.run(id) }}
        onEnd={() => setRemoving(false)}
      />
    );
  }
  // The date is given as a function, so it is written in the locale that it is called with.
  const made = t('teammateStandalone.passkey.made', {
    date: (locale: string) => formatDate(createdAt, locale),
  });
  return (
    <SettingRow
      face={<KeyIcon />}
      title={title}
      sub={id === newId ? t('teammateStandalone.passkey.new') : made}
      control={
        <Button testId="passkey-remove" autoFocus={isRemoving === false} onClick={() => setRemoving(true)}>
          {t('teammateStandalone.passkey.remove')}
        </Button>
      }
    />
  );
}
