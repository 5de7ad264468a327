// Sends a file, or a set, to whoever is picked here, or by one of the system's own ways. What may be private is asked about
// first.
import { type ReactNode, useMemo, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { ShareWay } from '#shared/teammate/words/share-ways.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { useArmed } from '../../thread/docks/pieces/use-armed.ts';
import { type Recipient, recentFirst } from '../people/recipients.ts';
import { names } from '../results/names.ts';
import { mayBePrivate } from './flow/send-steps.ts';
import type { SendOutcome } from './flow/use-sealed-sends.ts';
import { RecipientList } from './recipient-list.tsx';
import { Fan, FilePic } from './send-pic.tsx';
import { roomWords, sendLimitWords, useSendRoom } from './send-room.ts';
import './send-to.css';
import { noteSentTo, sentTo } from './sent-to.ts';
import { leavesAsIs, type ShareActs } from './share-acts.ts';

/**
 * Holds the choice of recipients and takes it through one of two roads: the sealed send, or a
 * share way run by `ways`. Files, people, limits and the button's label are worked out anew from
 * the chosen keys on each render. Either road can stop at `confirm`, which puts a warning in place
 * of the list and the ways; the second press then runs the same function again, and `confirm`
 * tells it that the person has been asked. Problems of both roads share the one status line in the
 * footer.
 */
const log = createLogger('summon');

export type SendHead =
  | { kind: 'file'; row: FindRow }
  /** `what` says how many, `sub` what they are. `count` is there when the whole answer is sent. */
  | { kind: 'set'; rows: readonly FindRow[]; what: string; sub: string; count?: number };

export interface SendToProps {
  t: Translate;
  locale: string;
  host: TeammateHost;
  head: SendHead;
  list: readonly Recipient[];
  /** Keys of those who are chosen from the start. */
  preselect?: readonly string[];
  /** What is known of the file's contents; "partial": not all of it was read. */
  sensitive: false | 'sensitive' | 'partial';
  /**
   * An outcome with `needsConfirm` brings up the warning, and a rejection the failure line;
   * `onSent` is called in neither case.
   */
  sendSealed(to: readonly Recipient[], label: string, confirmed: boolean): Promise<SendOutcome>;
  ways?: ShareActs;
  /**
   * While the warning stands, the back button only takes the warning away and doesn't call this.
   */
  onBack(): void;
  onSent(outcome: SendOutcome): void;
}

export function SendTo(props: SendToProps): ReactNode {
  const { t, locale, host, head, sensitive, ways, sendSealed, onBack, onSent } = props;
  // The recent ones are read again only when the list itself changes, so the order holds still
  // while somebody is picking.
  const list = useMemo(() => recentFirst(props.list, sentTo()), [props.list]);
  // `preselect` counts on the first render only; after that the person's own choice stands.
  const [keys, setKeys] = useState<ReadonlySet<string>>(() => new Set(props.preselect));
  const [busy, setBusy] = useState(false);
  const [isFailed, setFailed] = useState(false);
  /** What waits for the person's second word: the send, or a way. */
  const [confirm, setConfirm] = useState<'send' | ShareWay | null>(null);
  // A press that was meant for what stood there a moment ago confirms nothing.
  const isArmed = useArmed(confirm ?? '', confirm === null);
  // A preselected key that isn't in the list drops out here, so it neither counts nor gets
  // anything.
  const chosen = list.filter(({ key }) => keys.has(key));
  // `count` can be more than the rows at hand: with 40 rows and a count of 350, the limits reckon
  // with 350.
  const files = head.kind === 'file' ? 1 : (head.count ?? head.rows.length);
  // An entry can stand for several people: entries of 5 and 1 make 6, and 10 files to them count
  // as 60 against the hourly limit.
  const people = chosen.reduce((sum, one) => sum + one.people, 0);
  // What the recipients have room for is only told in the status line; `limit`, the sender's own,
  // also blocks the send.
  const rooms = useSendRoom(host, chosen, files);
  const limit = sendLimitWords(t, locale, files, people);
  const label = names(
    t,
    chosen.map(({ called }) => called),
  );

  // The first that isn't null is shown: a failure, then the sender's limit, then the recipients'
  // room.
  const status =
    (isFailed ? t('teammate.w3.send.failed') : wayProblem(t, locale, ways)) ??
    limit ??
    roomWords(t, locale, files, rooms);

  async function send(): Promise<void> {
    // Enter in the list comes here without passing the button, so its conditions are checked
    // again. `isArmed` has to be checked here in any case, as `aria-disabled` doesn't stop a
    // click.
    if (chosen.length === 0 || busy || limit || !isArmed) return;
    // What is known to be private, or wasn't read in full, is asked about before anything is sent.
    if (sensitive && confirm !== 'send') return setConfirm('send');
    setBusy(true);
    setFailed(false);
    try {
      const outcome = await sendSealed(chosen, label, confirm === 'send');
      // The send itself can ask too, even where `sensitive` is false. The next press then passes
      // `confirmed` as true.
      if (outcome.needsConfirm) return setConfirm('send');
      if (outcome.reached.length > 0) noteSentTo(chosen.map(({ key }) => key));
      onSent(outcome);
    } catch (error) {
      log.warn('[send] failed', { road: 'tiravel', err: errCode(error) });
      setFailed(true);
    } finally {
      // Runs after the early return for `needsConfirm` as well; otherwise `busy` would turn the
      // second press away.
      setBusy(false);
    }
  }

  function runWay(way: ShareWay): void {
    if (!isArmed) return;
    // For a sensitive file and a way that `leavesAsIs` names, the first press sets `confirm` to
    // that way and runs nothing. The second finds `confirm` equal to it, runs it and clears the
    // question. "partial" asks as well.
    const asks = Boolean(sensitive) && leavesAsIs(way) && confirm !== way;
    if (asks) log.info('[send] way held for the ask', { way });
    else void ways?.run(way);
    setConfirm(asks ? way : null);
  }

  return (
    <section
      data-send-area
      className="sm-sendto"
      aria-label={t('teammate.w3.send.findSomebody')}
      data-testid="summon-sendto"
    >
      <header>
        {head.kind === 'file' ? <FilePic row={head.row} host={host} /> : <Fan rows={head.rows} host={host} />}
        <span className="sm-row-text">
          <strong dir="auto">{head.kind === 'file' ? head.row.name : head.what}</strong>
          <small dir="auto">{head.kind === 'file' ? head.row.folder : head.sub}</small>
        </span>
      </header>
      {head.kind === 'set' && <SetFiles t={t} locale={locale} rows={head.rows} count={files} />}
      {confirm ? (
        <p className="sm-card-warning" role="alert">
          {t(sensitive === 'partial' ? 'teammate.w3.send.warningUnread' : 'teammate.w3.send.warningMany')}
        </p>
      ) : (
        <>
          {list.length > 0 && (
            <RecipientList
              t={t}
              list={list}
              chosen={keys}
              onToggle={(key) => setKeys((now) => new Set(now.has(key) ? without(now, key) : [...now, key]))}
              onDone={() => void send()}
            />
          )}
          {ways && ways.ways.length > 0 && (
            <div className="sm-ways">
              {ways.ways.map((way) => (
                <Button key={way} look="outline" onClick={() => runWay(way)}>
                  {t(
                    way === 'copy' && ways.isCopied
                      ? 'teammate.w3.send.way.copied'
                      : `teammate.w3.send.way.${way}`,
                  )}
                </Button>
              ))}
            </div>
          )}
        </>
      )}
      <footer>
        <p role="status">{status}</p>
        <Button look="outline" onClick={confirm ? () => setConfirm(null) : onBack}>
          {t('teammate.w3.send.back')}
        </Button>
        {confirm && confirm !== 'send' ? (
          <Button
            key="way"
            look="primary"
            autoFocus
            aria-disabled={!isArmed || undefined}
            onClick={() => runWay(confirm)}
          >
            {t('teammate.w3.send.anyway')}
          </Button>
        ) : list.length === 0 ? null : (
          <Button
            key={confirm ?? 'first'}
            look="primary"
            // The field is gone, and its keys with it.
            autoFocus={confirm !== null}
            busy={busy}
            disabled={chosen.length === 0 || limit !== null}
            aria-disabled={!isArmed || undefined}
            testId="summon-sendto-go"
            onClick={() => void send()}
          >
            {confirm
              ? t('teammate.w3.send.anyway')
              : chosen.length > 0
                ? t('teammate.w3.send.chosen', { names: label })
                : t('teammate.w3.summon.send')}
          </Button>
        )}
      </footer>
    </section>
  );
}

/** What a way of sharing ran into. */
function wayProblem(t: Translate, locale: string, ways: ShareActs | undefined): string | null {
  // One problem at a time: a failed way hides a failed link, and both hide the one about too many
  // files.
  if (ways?.failed) return t(`teammate.w3.send.wayFailed.${ways.failed}`);
  if (ways?.linkFailed) return t(ways.linkFailed);
  return ways?.tooMany ? t('teammate.all.tooManyForApp', { n: ways.tooMany.toLocaleString(locale) }) : null;
}

/**
 * Caps the rows drawn by name; the rest are given as a number.
 */
const MOST_NAMED = 200;

interface SetFilesProps {
  t: Translate;
  locale: string;
  rows: readonly FindRow[];
  count: number;
}

/** Nothing goes that nobody has seen by its name. */
function SetFiles({ t, locale, rows, count }: SetFilesProps): ReactNode {
  const named = rows.slice(0, MOST_NAMED);
  // Reckoned from `count`, not from the rows: 350 files with 350 rows give 200 names and "+150",
  // while 40 rows give 40 names and "+310".
  const more = count - named.length;
  // With more than four names the list can take focus, so that it can be reached by keyboard.
  return (
    <ul className="sm-sendto-files" tabIndex={named.length > 4 ? 0 : undefined}>
      {named.map((row) => (
        <li key={row.ref}>
          <span dir="auto">{row.name}</span> <small dir="auto">{row.folder}</small>{' '}
          {mayBePrivate(row) && <em>{t('teammate.w3.send.mayBePrivate')}</em>}
        </li>
      ))}
      {more > 0 && <li>+{more.toLocaleString(locale)}</li>}
    </ul>
  );
}

function without(keys: ReadonlySet<string>, key: string): string[] {
  // Builds a new array and leaves the set alone: it is React state, and a changed set under the
  // same reference wouldn't be drawn again.
  return [...keys].filter((one) => one !== key);
}
