// Shares a page of this computer with other people, so that nobody on the way can read it.
import { Info, Lock } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import type { ShareRole } from '#shared/crypto/share/manifest.ts';
import type {
  PrivateShareBridge,
  PrivateSharing,
  ShareAnswer,
  SharePreparation,
} from '#shared/shell/private-share.ts';
import { textsIn } from '#shared/values/given.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { formatBytes } from '../../drive/viewer/probe-file.ts';
import { emailsInText } from '../../workspaces/settings/members/emails-in-text.ts';
import { AnswersChoice } from './answers-choice.tsx';
import { noteShareNews } from './open-sheet.ts';
import {
  addPeople,
  isPreparation,
  leftOutOf,
  notices,
  PEOPLE_MAX,
  type PersonRow,
  typedPeople,
  withFound,
} from './people.ts';
import { Missing, Sent } from './share-answers.tsx';
import { Person, RoleChoice } from './share-people.tsx';
import './private-share.css';

export interface PrivateShareHostProps {
  /** The page's key in the workspace on this computer. */
  itemKey: string;
  name: string;
  sharing: PrivateShareBridge;
  myEmail: string | null;
  /** Asked when the page can't be prepared. */
  readState(): Promise<PrivateSharing>;
  onSignIn(): void;
  onClose(): void;
}

const log = createLogger('private-share');
const FOCUS_AFTER_MS = 60;

/**
 * The key makes React build a new sheet for another page, so the people, the typed text and the
 * result of one page never carry over to the next.
 */
export function PrivateShareHost(props: PrivateShareHostProps): ReactNode {
  return <ShareSheet key={props.itemKey} {...props} />;
}

/**
 * Goes from 'edit' to 'sending', then to 'sent', or back to 'edit' after a failure with the people
 * still in the list.
 */
type Phase = 'edit' | 'sending' | 'sent';
/** With one of these nothing can be sent, to whomever. */
type Obstacle = 'too-large' | 'no-page';
/**
 * Contains the obstacles because a send can be refused for the same reasons. Unlike an obstacle, a
 * problem goes away as soon as something is typed.
 */
type Problem = 'no-devices' | 'failed' | 'no-address' | Obstacle;

/**
 * Typed text becomes rows through add, the rows are named by lookUp, and send passes them on. What
 * is known of the page itself comes from useItem, independently of the people.
 */
function ShareSheet({ itemKey, name, sharing, myEmail, ...host }: PrivateShareHostProps): ReactNode {
  const { t } = useTranslation();
  const [people, setPeople] = useState<PersonRow[]>([]);
  const [typed, setTyped] = useState('');
  const [role, setRole] = useState<ShareRole>('edit');
  /** Addresses that were typed when the list was full. */
  const [withoutRoom, setWithoutRoom] = useState<readonly string[]>([]);
  // Addresses in lower case. They are kept beside the rows because a row's null account can't tell
  // somebody without an account from somebody who hasn't been looked up yet.
  const [strangers, setStrangers] = useState<ReadonlySet<string>>(new Set());
  const [includeAnswers, setIncludeAnswers] = useState(false);
  const [phase, setPhase] = useState<Phase>('edit');
  const [problem, setProblem] = useState<Problem | null>(null);
  const [result, setResult] = useState<{ sentTo: string[]; invited: string[] } | null>(null);
  const field = useRef<HTMLInputElement>(null);
  // Read after each wait, when the sheet may have been closed. It is a ref so that functions from
  // an earlier render see the present value too.
  const isHere = useRef(true);
  const { preparation, existing, missing, obstacle } = useItem(itemKey, sharing, host.readState);

  useEffect(() => {
    // Set again here because React's strict mode runs the cleanup and then the effect once more in
    // development. Without this line it would stay false there.
    isHere.current = true;
    const timer = setTimeout(() => field.current?.focus(), FOCUS_AFTER_MS);
    return () => {
      isHere.current = false;
      clearTimeout(timer);
    };
  }, []);

  // Returns the new rows, since the people of this render don't change through setPeople and send
  // needs them at once.
  const add = (emails: readonly string[]): PersonRow[] => {
    const next = addPeople(people, emails, role, myEmail);
    setPeople(next);
    // Speaks of the latest addresses only and replaces what was said before. A call without
    // addresses leaves the message as it is.
    if (emails.length) setWithoutRoom(leftOutOf(next, emails, myEmail));
    // addPeople appends, so whatever stands past the old length is new. Only these are looked up.
    const fresh = next.slice(people.length).map(({ email }) => email);
    if (fresh.length) void lookUp(fresh);
    return next;
  };
  const lookUp = async (emails: string[]): Promise<void> => {
    // A failed lookup counts as nobody found: the rows keep their bare addresses, nobody is called
    // a stranger and sending isn't held up.
    const found = await sharing.lookup({ emails }).catch(() => []);
    if (!isHere.current) return;
    // Works on the rows as they are by now, because roles may have changed and people may have
    // come or gone while the service was asked.
    setPeople((now) => withFound(now, found));
    const unknown = found.filter(({ userId }) => !userId).map(({ email }) => email.toLowerCase());
    setStrangers((now) => new Set([...now, ...unknown]));
  };
  const type = (text: string): void => {
    const { emails, rest } = typedPeople(text);
    if (emails.length) add(emails);
    setTyped(rest);
    setProblem(null);
  };
  const send = async (): Promise<void> => {
    // Enter in an empty field leads here as well, past the disabled button.
    if (obstacle) return;
    // The space ends the last address, which may have been typed without a separator after it.
    const emails = emailsInText(`${typed} `);
    const rows = add(emails);
    // Whoever is meant by a mistyped address would get nothing, and nobody would hear of it.
    const isMistyped = typed.trim() !== '' && !emails.length;
    // They are told whom the list has no room for, and go on as they like.
    const isFull = leftOutOf(rows, emails, myEmail).length > 0;
    if (!rows.length || isMistyped || isFull) {
      // The emptied field is what lets them go on: at the next press there is no address without
      // room, and the 20 in the list are sent to.
      if (isFull) setTyped('');
      else if (typed.trim()) setProblem('no-address');
      field.current?.focus();
      return;
    }
    // The typed address is among the rows by now, so the field can be emptied even if the send
    // fails.
    setTyped('');
    setPhase('sending');
    setProblem(null);
    // The request gets only the address and the role of each row. A rejection becomes an answer
    // without an error, which is shown as 'failed' below, so the sheet can't stay in 'sending'.
    const answer = await sharing
      .send({ key: itemKey, people: rows.map(({ email, role }) => ({ email, role })), includeAnswers })
      .catch((error): ShareAnswer => {
        log.warn('send failed', error);
        return { ok: false };
      });
    // Comes before the check below, so that whoever shows the share asks again even if the sheet
    // was closed meanwhile. It is also done after a failure.
    noteShareNews();
    if (!isHere.current) {
      // Nobody may believe that it is on its way.
      if (!answer.ok) showToast(t('privateShare.failed'), { kind: 'error' });
      return;
    }
    // An error without words of its own here is shown as 'failed'.
    if (answer.ok) setResult({ sentTo: textsIn(answer.sentTo), invited: textsIn(answer.invited) });
    else setProblem(isProblem(answer.error) ? answer.error : 'failed');
    setPhase(answer.ok ? 'sent' : 'edit');
  };
  const onKeyDown = (event: KeyboardEvent): void => {
    // While text is being composed, as with an input method for Japanese, Enter confirms the
    // composition and mustn't add or send anything.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    // Enter has two uses: with text in the field it takes the address, with an empty field it
    // sends. So an address and two presses are enough to share.
    if (!typed.trim()) return void send();
    const emails = emailsInText(`${typed} `);
    if (emails.length) {
      add(emails);
      setTyped('');
    } else setProblem('no-address');
  };

  // The name from the caller stands in until the page is prepared.
  const title = t('privateShare.title', { name: preparation?.title ?? name });
  // Comes before the rest, since without signing in or without keys there is nothing to choose.
  if (missing) return <Missing title={title} missing={missing} {...host} />;
  if (phase === 'sent' && result) return <Sent {...result} onClose={host.onClose} />;
  const isSending = phase === 'sending';
  // Null until the page is prepared, so no notice about what goes along or stays appears before
  // that.
  const told = preparation && notices(preparation);
  return (
    <QuietDialog
      title={title}
      subtitle={t('privateShare.lede')}
      width={560}
      testId="private-share"
      onClose={host.onClose}
      footer={
        <div className="ps-foot">
          <small data-testid="private-share-size">{preparation && <Size {...preparation} />}</small>
          <Button
            look="primary"
            busy={isSending}
            disabled={obstacle !== null}
            testId="private-share-send"
            onClick={() => void send()}
          >
            <Lock size={15} aria-hidden="true" />
            {t('privateShare.send')}
          </Button>
        </div>
      }
    >
      <div className="ps-who">
        <input
          ref={field}
          className="ds-field"
          data-autofocus=""
          type="text"
          inputMode="email"
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          aria-label={t('privateShare.who')}
          placeholder={t('privateShare.who')}
          disabled={isSending}
          value={typed}
          onChange={({ target }) => type(target.value)}
          onKeyDown={onKeyDown}
        />
        <RoleChoice
          label={t('privateShare.theyMay')}
          role={role}
          disabled={isSending}
          onChoose={(chosen) => setRole(chosen)}
        />
      </div>
      <p className="ps-problem" role="alert">
        {(obstacle ?? problem) && t(PROBLEMS[(obstacle ?? problem)!])}
        {!obstacle &&
          !problem &&
          withoutRoom.length > 0 &&
          t('privateShare.noRoom', { max: PEOPLE_MAX, names: withoutRoom.join(', ') })}
      </p>
      {people.length > 0 && (
        <ul className="ps-people" data-testid="private-share-people">
          {people.map((person) => (
            <Person
              key={person.email}
              person={person}
              isStranger={strangers.has(person.email.toLowerCase())}
              disabled={isSending}
              onRole={(chosen) =>
                setPeople(people.map((one) => (one === person ? { ...one, role: chosen } : one)))
              }
              onRemove={() => {
                setPeople(people.filter((one) => one !== person));
                // The button that had the focus disappears with its row, so the focus goes back to
                // the field.
                field.current?.focus();
              }}
            />
          ))}
        </ul>
      )}
      <ul className="ps-notices">
        {existing && (
          <Notice>
            {t(existing.stopped ? 'privateShare.wasSharedWith' : 'privateShare.isSharedWith', {
              names: existing.names,
            })}
          </Notice>
        )}
        {told && told.carried > 0 && <Notice>{t('privateShare.carried', { count: told.carried })}</Notice>}
        {told && told.linksLeft > 0 && (
          <Notice>{t('privateShare.linksLeft', { count: told.linksLeft })}</Notice>
        )}
        {told && told.leftOut > 0 && <Notice>{t('privateShare.leftOut', { count: told.leftOut })}</Notice>}
        {preparation?.comments && (
          <Notice>{t('privateShare.commentsGo', { count: preparation.comments })}</Notice>
        )}
      </ul>
      {told && told.answersKept > 0 && (
        <AnswersChoice
          count={told.answersKept}
          isIncluded={includeAnswers}
          disabled={isSending}
          onChange={setIncludeAnswers}
        />
      )}
    </QuietDialog>
  );
}

/**
 * Serves twice: it gives the words, and isProblem takes its keys as the list of known errors. The
 * type demands an entry for each problem.
 */
const PROBLEMS: Record<Problem, string> = {
  'no-devices': 'privateShare.noDevices',
  failed: 'privateShare.failed',
  'no-address': 'privateShare.noAddress',
  'too-large': 'privateShare.tooMuch',
  'no-page': 'privateShare.noPage',
};

/**
 * Narrows an error from outside to one that has words. Only own keys count, so a text like
 * 'toString' isn't taken for a problem.
 */
function isProblem(error: unknown): error is Problem {
  return typeof error === 'string' && Object.hasOwn(PROBLEMS, error);
}

/** What would travel, with whom it is shared already, and what is missing for it. */
function useItem(key: string, sharing: PrivateShareBridge, readState: () => Promise<PrivateSharing>) {
  const [preparation, setPreparation] = useState<SharePreparation | null>(null);
  const [existing, setExisting] = useState<{ names: string; stopped: boolean } | null>(null);
  const [missing, setMissing] = useState<Missing | null>(null);
  const [isTooLarge, setTooLarge] = useState(false);
  // Keeps the function of the first render. A caller may pass a new one at each render, and as a
  // dependency that would prepare the page again each time.
  const [read] = useState(() => readState);
  useEffect(() => {
    // Belongs to this run of the effect alone, so a late answer for an earlier key can't overwrite
    // the present one.
    let isHere = true;
    const prepare = async (): Promise<void> => {
      const answer = await sharing.prepare({ key });
      if (!isHere) return;
      if (isPreparation(answer)) return setPreparation(answer);
      // This refusal explains itself, so the state isn't asked for.
      if (answer.error === 'too-large') return setTooLarge(true);
      // Any other refusal may come from the account, which only the state tells.
      const state = await read();
      // Checked once more, because time has passed again while the state was read. Other states
      // change nothing, and the sheet stays as it is.
      if (isHere && (state === 'signed-out' || state === 'no-keys')) setMissing(state);
    };
    prepare().catch((error) => log.warn('prepare failed', error));
    // Runs beside the preparation and doesn't wait for it. If it fails, only the notice about an
    // existing share is absent.
    sharing.status(key).then(
      (status) => {
        // A page can be received and shared on at once, and then the sent side may be the one
        // under 'other'. Without a status, or with a received side alone, nothing is found and no
        // notice appears.
        const sent = [status, status?.other].find((one) => one?.side === 'sent');
        if (!isHere || !sent) return;
        const names = sent.recipients.map(({ name }) => name).join(', ');
        setExisting({ names, stopped: sent.stopped });
      },
      () => {},
    );
    return () => {
      isHere = false;
    };
  }, [key, sharing, read]);
  // A share is looked after from the bar over its pages.
  const obstacle: Obstacle | null = isTooLarge ? 'too-large' : preparation?.pages === 0 ? 'no-page' : null;
  return { preparation, existing, missing, obstacle };
}

function Size({ pages, pictures, bytes }: SharePreparation): ReactNode {
  const { t } = useTranslation();
  // Without pictures the middle part is false and is filtered out below, so two pages without
  // pictures give just the count of pages and the size, with one dot between them.
  const parts = [
    pages === 1 ? t('privateShare.onePage') : t('privateShare.pages', { count: pages }),
    pictures === 1
      ? t('privateShare.onePicture')
      : pictures > 1 && t('privateShare.pictures', { count: pictures }),
    formatBytes(bytes),
  ];
  return parts.filter(Boolean).join(' · ');
}

function Notice({ children }: { children: ReactNode }): ReactNode {
  return (
    <li>
      <Info size={15} aria-hidden="true" />
      <span>{children}</span>
    </li>
  );
}
