// One link to a page or a folder: making it, saying what it allows, handing it on, and turning it off. A page that collects
// answers has two more doors, for students.
import { ArrowRight, Copy, GraduationCap, Link2, type LucideIcon, Send, Share2, Users } from 'lucide-react';
import { type FormEvent, type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import type { AccessRole } from '#shared/service/access-requests.ts';
import type { ShareLink } from '#shared/service/sharing.ts';
import { copyText } from '../../core/host/copy-text.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { Switch } from '../../core/kit/controls/switch.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { DrawnCheck } from '../../core/kit/marks/drawn-check.tsx';
import { useArrival } from '../../core/kit/movement/arrival.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { canShareNatively } from '../../core/phone/share-and-touch.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useProblem } from '../../core/service/use-problem.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { RoleSelect } from '../share/role-select.tsx';
import {
  createShareLink,
  displayShareUrl,
  getShareLink,
  sendShareLink,
  setShareLinkAnswers,
  setShareLinkRole,
  turnOffShareLink,
} from './link-requests.ts';
import { shareLinkOut } from './share-link-out.ts';
import { type ShareTarget, shareExplainKey, startingShare, switched } from './share-target.ts';
import './share-link-sheet.css';

/**
 * Both doors are optional, and their section is drawn when at least one is given.
 */
export interface ShareLinkSheetProps {
  /**
   * Where the sheet starts. Afterwards it keeps a target of its own, which the person can switch
   * between folder and file.
   */
  target: ShareTarget;
  /** Whether the page at a drive path collects answers, which can be shared with it. */
  readCollects?(path: string): Promise<boolean>;
  /** The doors for students. */
  onGiveToClass?(): void;
  onStudentLink?(): void;
  onClose(): void;
}

/**
 * The name of a running change. It tells which button shows that it is busy, and `run` treats a
 * failed `send` differently from the others.
 */
type Action = 'role' | 'answers' | 'send' | 'make' | 'off';

const COPIED_MS = 2000;
const log = createLogger('ShareLinkSheet');

/**
 * `link` has three states that decide what is drawn: undefined shows a skeleton, null the button
 * that makes a link, and a link everything that can be done with it. Reading goes through `read`,
 * where a newer question replaces an older one. Changes go through `run`, which lets one happen at
 * a time; `send` and `turnOff` wait for their turn, while the others are dropped if something is
 * under way.
 */
export function ShareLinkSheet(props: ShareLinkSheetProps): ReactNode {
  const { t } = useTranslation();
  const [target, setTarget] = useState(props.target);
  /** Undefined until it is known. */
  const [link, setLink] = useState<ShareLink | null>();
  // For drawing only. Functions that wait look at `running` instead, because the state they have
  // captured is as old as the render they come from.
  const [busy, setBusy] = useState<Action | null>(null);
  const [error, setError] = useProblem(props.target.name);
  const [email, setEmail] = useState('');
  const [sentTo, setSentTo] = useState('');
  // The number of the newest question about a link.
  const asked = useRef(0);
  /** What the service is asked for now: one thing at a time. Answers whether the link is then as the person wants it. */
  const running = useRef<Promise<boolean> | null>(null);
  /** It is being turned off, or will be next. */
  const isEnding = useRef(false);
  /** To whom the link goes now, or next. */
  const goesTo = useRef('');

  const report = useCallback(
    (key: string, failure: unknown) => {
      // The log gets the key and the status, not the failure itself.
      log.warn('[share-link] failed', { what: key, status: statusOf(failure) });
      setError(t(key));
    },
    [t, setError],
  );
  /** Only the newest question counts. */
  const read = useCallback(
    async (ask: () => Promise<{ target: ShareTarget; link: ShareLink | null }>) => {
      // If the folder is question 1 and the person switches to the file, that is question 2. An
      // answer to 1 that comes late finds 2 here and is dropped, as is its failure.
      const mine = ++asked.current;
      setError('');
      setLink(undefined);
      try {
        const found = await ask();
        if (mine !== asked.current) return;
        // Target and link are set together, so the link of one is never drawn under the name of
        // the other.
        setTarget(found.target);
        setLink(found.link);
      } catch (failure) {
        if (mine !== asked.current) return;
        setLink(null);
        report(statusOf(failure) === 403 ? 'shareLink.errors.notYours' : 'shareLink.errors.read', failure);
      }
    },
    [report, setError],
  );
  // Targets are compared by reference: a new object with the same path is read again. So is the
  // same target when `t` or `setError` changes, since `read` is built on them.
  useEffect(() => {
    void read(() => startingShare(props.target));
    // Makes answers that are still open too old to count. Work begun by `run` is not stopped by
    // this and still reports its failure after the sheet has closed.
    return () => {
      asked.current++;
    };
  }, [props.target, read]);

  const run = async (action: Action, work: () => Promise<void>, failed: (failure: unknown) => void) => {
    // A second call is dropped without a word. Whoever must not be dropped waits for `running`
    // first.
    if (running.current) return;
    setBusy(action);
    setError('');
    running.current = work()
      .then(
        () => true,
        (failure) => {
          failed(failure);
          // A mail that failed has changed nothing about what the link allows, so a mail waiting
          // behind it may still go. After any other failure the answer is false, and the waiting
          // mail is given up.
          return action === 'send';
        },
      )
      .finally(() => {
        // Those who wait hold the promise that includes this step, so they go on only once it is
        // cleared. Otherwise the loop in `turnOff` would never end.
        running.current = null;
        setBusy(null);
      });
    await running.current;
  };
  const make = () =>
    run(
      'make',
      async () => setLink(await createShareLink(target, 'VIEWER')),
      (failure) => report('shareLink.errors.make', failure),
    );
  const changeRole = (role: AccessRole) => {
    if (!link || link.role === role) return;
    void run(
      'role',
      async () => {
        // The choice shows the new role at once; the service's answer then replaces this guess.
        setLink({ ...link, role });
        setLink(await setShareLinkRole(link.id, role));
      },
      (failure) => {
        // Puts back the link as it was when the role was chosen: from EDITOR to VIEWER and
        // refused, it shows EDITOR again.
        setLink(link);
        report('shareLink.errors.role', failure);
      },
    );
  };
  const changeAnswers = (includeResponses: boolean) =>
    run(
      'answers',
      async () => setLink(await setShareLinkAnswers(link!.id, includeResponses)),
      (failure) => report('shareLink.errors.role', failure),
    );
  const collects = useCollects(target, props.readCollects);
  const send = async (event: FormEvent) => {
    event.preventDefault();
    // Only blanks at the ends are removed. Whether it is an address is decided by the service,
    // with a 400.
    const address = email.trim();
    // Pressed twice, it is one mail.
    if (!link || !address || isEnding.current || goesTo.current === address) return;
    // Set before the first wait, so that a second press is recognised while this one is still in
    // the queue.
    goesTo.current = address;
    // Whoever has just changed what the link allows needn't press again.
    while (running.current) {
      // Looks again after each wait, because something else that was waiting may have started in
      // the meantime.
      if (await running.current) continue;
      // It still allows what they have just taken back.
      goesTo.current = '';
      return;
    }
    // The word about the last mail stays until this one really starts.
    setSentTo('');
    await run(
      'send',
      async () => {
        await sendShareLink(link.id, address);
        setSentTo(address);
        // The next address may be typed already.
        setEmail((now) => (now === email ? '' : now));
      },
      (failure) => {
        if (statusOf(failure) === 400) setError(t('shareLink.errors.email'));
        else report('shareLink.errors.send', failure);
      },
    );
    // A later press may have put another address here while this mail was under way; that one must
    // stay.
    if (goesTo.current === address) goesTo.current = '';
  };
  const turnOff = async () => {
    if (isEnding.current) return;
    // Set before waiting: from here on a second press does nothing, and `send` takes no new mail.
    isEnding.current = true;
    // Whoever has just sent it needn't press again.
    while (running.current) await running.current;
    // Nothing is running any more at this point, so `run` can't drop the call.
    await run(
      'off',
      async () => {
        // Only the id is used, so the copy of the link from the moment of the press will do even
        // if its role has changed since.
        await turnOffShareLink(link!);
        setLink(null);
        setSentTo('');
      },
      (failure) => report('shareLink.errors.off', failure),
    );
    // Reached after a failure too, because `run` turns failures into an answer. The person can
    // then try again.
    isEnding.current = false;
  };
  const other = switched(target);

  return (
    <QuietDialog
      title={t('shareLink.title', { name: target.name })}
      subtitle={t(shareExplainKey(target))}
      width={480}
      testId="share-link"
      onClose={props.onClose}
    >
      <div className="shl-body">
        {other && (
          <Segments
            name={t('shareLink.what')}
            options={[
              { id: 'folder', label: t('shareLink.wholeFolder') },
              { id: 'file', label: t('shareLink.onlyThis') },
            ]}
            chosen={target.kind}
            onChoose={(kind) => {
              // No switching during a change: its answer would set the link of the old target
              // under the new one.
              if (kind === target.kind || busy) return;
              void read(async () => ({ target: other, link: await getShareLink(other) }));
            }}
          />
        )}
        {link === undefined && <Skeleton w="100%" h={44} />}
        {link === null && (
          <Button
            look="primary"
            data-autofocus=""
            busy={busy === 'make'}
            testId="make-link"
            onClick={() => void make()}
          >
            <Link2 size={16} aria-hidden="true" />
            {t('shareLink.make')}
          </Button>
        )}
        {link && (
          <>
            <Address link={link} name={target.name} />
            <div className="shl-row">
              <span>{t('shareLink.whoHasIt')}</span>
              <RoleSelect
                label={t('shareLink.whoHasIt')}
                role={link.role}
                disabled={busy !== null}
                onChoose={(role) => changeRole(role as AccessRole)}
              />
            </div>
            {target.kind === 'folder' && <p className="shl-stays">{t('shareLink.stays')}</p>}
            {collects && (
              <div className="shl-row">
                <span>{t('shareLink.answers')}</span>
                <Switch
                  label={t('shareLink.answers')}
                  isOn={link.includeResponses}
                  disabled={busy !== null}
                  testId="link-answers"
                  onChange={(isOn) => void changeAnswers(isOn)}
                />
              </div>
            )}
            <form className="shl-send" onSubmit={(event) => void send(event)}>
              <input
                className="ds-field"
                type="text"
                inputMode="email"
                autoCapitalize="none"
                autoComplete="off"
                spellCheck={false}
                aria-label={t('shareLink.email')}
                placeholder={t('shareLink.email')}
                value={email}
                onChange={(event) => setEmail(event.target.value)}
              />
              <Button look="outline" type="submit" busy={busy === 'send'} disabled={!email.trim()}>
                <Send size={16} aria-hidden="true" />
                {t('shareLink.send')}
              </Button>
            </form>
          </>
        )}
        <p className="shl-sent" role="status">
          {sentTo && (
            <>
              <DrawnCheck size={18} />
              {t('shareLink.sent', { email: sentTo })}
            </>
          )}
        </p>
        <p className="shl-problem" role="alert">
          {error}
        </p>
        {(props.onGiveToClass || props.onStudentLink) && (
          <StudentDoors onGiveToClass={props.onGiveToClass} onStudentLink={props.onStudentLink} />
        )}
        {link && (
          <Button className="shl-off" busy={busy === 'off'} testId="link-off" onClick={() => void turnOff()}>
            {t('shareLink.turnOff')}
          </Button>
        )}
      </div>
    </QuietDialog>
  );
}

/** In a folder, people are given the answers by name. */
function useCollects({ kind, path }: ShareTarget, read: ShareLinkSheetProps['readCollects']): boolean {
  // Keeps the path of the page that collects, not a plain yes. When the sheet goes from `ws/Sign
  // up.html` to `ws/Plan.html`, the old answer no longer matches and the switch goes at once,
  // before the new answer is there.
  const [collecting, setCollecting] = useState('');
  const page = kind === 'file' ? path : '';
  // Lets a caller pass a new function with each render without the page being asked about again.
  const latest = useRef(read);
  latest.current = read;
  useEffect(() => {
    let isWanted = true;
    // A folder gives an empty `page` and is not asked about. Without a reader nothing happens
    // either, and a question that fails adds no switch.
    if (page)
      latest.current?.(page).then(
        (collects) => isWanted && setCollecting(collects ? page : ''),
        () => {},
      );
    return () => {
      isWanted = false;
    };
  }, [page]);
  // The first check is needed because `collecting` is empty at the start: for a folder, two empty
  // strings would otherwise count as a match.
  return page !== '' && collecting === page;
}

function Address({ link, name }: { link: ShareLink; name: string }): ReactNode {
  const { t } = useTranslation();
  const [copy, setCopy] = useState<'done' | 'failed' | null>(null);
  // Takes "copied" back after two seconds, and drops the timer if the address goes away before. A
  // failure stays until copying works.
  useEffect(() => {
    if (copy !== 'done') return;
    const timer = setTimeout(() => setCopy(null), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copy]);
  const onCopy = async () => setCopy((await copyText(link.url)) ? 'done' : 'failed');
  return (
    <>
      <div className="shl-address">
        <output dir="ltr">{displayShareUrl(link)}</output>
        <Button look="primary" data-autofocus="" testId="copy-link" onClick={() => void onCopy()}>
          {copy === 'done' ? <DrawnCheck size={16} /> : <Copy size={16} aria-hidden="true" />}
          {t(copy === 'done' ? 'common.copied' : 'shareLink.copy')}
        </Button>
        {canShareNatively() && (
          <Button
            look="outline"
            onClick={() => void shareLinkOut({ title: name, url: link.url })}
            aria-label={t('shareLink.shareTo')}
            title={t('shareLink.shareTo')}
          >
            <Share2 size={16} aria-hidden="true" />
          </Button>
        )}
      </div>
      {copy === 'failed' && (
        <p className="shl-problem" role="alert">
          {t('shareLink.errors.copy')}
        </p>
      )}
    </>
  );
}

/**
 * A door without a handler is left out, so a caller can offer one of the two alone.
 */
function StudentDoors(props: Pick<ShareLinkSheetProps, 'onGiveToClass' | 'onStudentLink'>): ReactNode {
  const { t } = useTranslation();
  const list = useArrival<HTMLElement>('doors');
  // `name` picks the test id and both texts: `class` gives `share-class`, `shareLink.doors.class`
  // and `shareLink.doors.classHint`. A new door therefore needs both of its texts.
  const door = (Icon: LucideIcon, name: 'class' | 'students', go: (() => void) | undefined) =>
    go && (
      <button type="button" data-ds-item="" data-testid={`share-${name}`} onClick={go}>
        <span className="shl-badge">
          <Icon size={20} aria-hidden="true" />
        </span>
        <span>
          <strong>{t(`shareLink.doors.${name}`)}</strong>
          <small>{t(`shareLink.doors.${name}Hint`)}</small>
        </span>
        <ArrowRight size={18} aria-hidden="true" />
      </button>
    );
  return (
    <section ref={list} className="shl-doors" aria-label={t('shareLink.doors.title')}>
      {door(Users, 'class', props.onGiveToClass)}
      {door(GraduationCap, 'students', props.onStudentLink)}
    </section>
  );
}
