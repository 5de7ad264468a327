// A firm invites a client by a link, which the person sends on by whatever way they like.
import { Copy } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { TeammateWorkspaceView } from '#shared/teammate/records/people.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { errText, statusOf } from '../../../core/service/network-error.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Sheet } from '../../settings/sheets/sheet.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import type { ConnectionsClient } from './connections-client.ts';
import './connections.css';

export interface ConnectClientSheetProps {
  conn: Pick<ConnectionsClient, 'invite'>;
  /** Those that may connect clients. */
  teams: readonly TeammateWorkspaceView[];
  /** Chosen at first. */
  workspaceId: string | null;
  onClose(): void;
  say: ThreadEnv['say'];
}

/**
 * Shows the form until `made` holds a link, then `MadeLink` in the same sheet. Nothing sets `made`
 * back to null, so another invitation needs the sheet to be opened anew.
 */
export function ConnectClientSheet({
  conn,
  teams,
  workspaceId,
  onClose,
  say,
}: ConnectClientSheetProps): ReactNode {
  const { t } = useTranslation();
  // The given workspace is taken only if it is among `teams`; otherwise the first team is, and
  // with no teams this is undefined. It is worked out at the first render, so later changes of the
  // props don't move the person's choice.
  const [team, setTeam] = useState((teams.find(({ id }) => id === workspaceId) ?? teams[0])?.id);
  const [label, setLabel] = useState('');
  const [role, setRole] = useState('');
  const [email, setEmail] = useState('');
  const [made, setMade] = useState<{ link: string } | null>(null);
  // Spaces alone don't count as filled in. The email isn't part of this, as it may be left out.
  const isReady = label.trim() !== '' && role.trim() !== '';
  const make = useAction(
    'teammate-conn',
    async () => {
      // The disabled button covers empty fields but not a missing team, which ends here without a
      // request.
      if (!isReady || !team) return;
      // What is sent is trimmed while the inputs keep what was typed: " Ada " goes out as "Ada",
      // and an email of spaces becomes null rather than an empty text.
      const who = { label: label.trim(), role: role.trim(), email: email.trim() || null };
      setMade(await conn.invite({ workspaceId: team, ...who }));
    },
    (error) => {
      // Only the status is logged, not the label or the email of the client. 409 and 429 share one
      // wording about too many; every other failure, with or without a status, gets the general
      // one.
      const status = statusOf(error);
      log.warn('[teammate-conn] invite failed', { status });
      return t(status === 429 || status === 409 ? 'teammate.conn.connect.tooMany' : 'teammate.conn.failed');
    },
  );

  // One row for each text input. `id` makes the element's id and picks the one focused first,
  // `words` makes the translation keys: "name" gives both teammate.conn.connect.name and
  // teammate.conn.connect.nameHint. `as const` keeps these as exact strings instead of plain
  // `string`.
  const fields = [
    { id: 'label', value: label, set: setLabel, type: 'text', words: 'name' },
    { id: 'role', value: role, set: setRole, type: 'text', words: 'role' },
    { id: 'email', value: email, set: setEmail, type: 'email', words: 'email' },
  ] as const;
  return (
    <Sheet
      title={t('teammate.conn.connect.title')}
      lede={t(made ? 'teammate.conn.connect.sendOn' : 'teammate.conn.connect.lede')}
      testId="teammate-connect"
      onClose={onClose}
    >
      {made ? (
        <MadeLink link={made.link} say={say} onClose={onClose} />
      ) : (
        <form
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page again, and
            // what was typed would be lost.
            event.preventDefault();
            void make.run();
          }}
        >
          {teams.length > 1 && (
            <QuietField label={t('teammate.conn.connect.team')} htmlFor="tt-conn-team">
              <select
                id="tt-conn-team"
                className={quietInputClass}
                value={team}
                onChange={({ target }) => setTeam(target.value)}
              >
                {teams.map(({ id, name }) => (
                  <option key={id} value={id}>
                    {name}
                  </option>
                ))}
              </select>
            </QuietField>
          )}
          {fields.map(({ id, value, set, type, words }) => (
            <QuietField key={id} label={t(`teammate.conn.connect.${words}`)} htmlFor={`tt-conn-${id}`}>
              <input
                id={`tt-conn-${id}`}
                data-autofocus={id === 'label' ? '' : undefined}
                className={quietInputClass}
                type={type}
                value={value}
                maxLength={120}
                autoComplete="off"
                placeholder={t(`teammate.conn.connect.${words}Hint`)}
                onChange={({ target }) => set(target.value)}
              />
            </QuietField>
          ))}
          {make.failure && <p role="alert">{make.failure}</p>}
          <div className="qd-foot">
            <Button onClick={onClose}>{t('common.cancel')}</Button>
            <Button look="primary" type="submit" disabled={!isReady} busy={make.isBusy}>
              {t('teammate.conn.connect.make')}
            </Button>
          </div>
        </form>
      )}
    </Sheet>
  );
}

/**
 * Second half of the sheet. The link stays in a read-only input that selects itself on focus, so
 * it can still be copied by hand when the clipboard refuses.
 */
function MadeLink({
  link,
  say,
  onClose,
}: Pick<ConnectClientSheetProps, 'say' | 'onClose'> & { link: string }): ReactNode {
  const { t } = useTranslation();
  const [isCopied, setCopied] = useState(false);
  // Marks the link as copied only after the clipboard has taken it. A refusal, for example when
  // permission is denied, is caught here and answered with a hint to copy by hand, so the promise
  // doesn't reject. Once a copy has worked the button keeps its "copy again" words, even if a
  // later one fails.
  async function copy(): Promise<void> {
    try {
      await navigator.clipboard.writeText(link);
      setCopied(true);
      say(t('teammate.conn.connect.copied'));
    } catch (error) {
      log.warn('[teammate-conn] copy failed', { message: errText(error, 'no reason given') });
      say(t('teammate.conn.connect.copyByHand'));
    }
  }
  return (
    <>
      <input
        className={quietInputClass}
        readOnly
        dir="ltr"
        aria-label={t('teammate.conn.connect.link')}
        value={link}
        onFocus={({ target }) => target.select()}
      />
      <div className="qd-foot">
        <Button onClick={onClose}>{t('common.close')}</Button>
        <Button look="primary" autoFocus onClick={copy}>
          <Copy size={16} aria-hidden="true" />
          {t(isCopied ? 'teammate.conn.connect.copyAgain' : 'teammate.conn.connect.copy')}
        </Button>
      </div>
    </>
  );
}

/**
 * Declared last, yet ready in time: the functions above read it only when they run, which is after
 * the module has been evaluated.
 */
const log = createLogger('TeammateConnect');
