// One private copy on a phone, to read. A tap on its page picks what a comment is about.
import { ArrowLeft, MessageSquare, Send, X } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { LocalCommentRecord } from '#shared/comments/comment-record.ts';
import { isMainPageName, leafOf, parentOf } from '#shared/files/drive-path.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { OpenedCopy, PhoneShareClient } from './client.ts';
import { threadsOf } from './comment-sets.ts';
import {
  clearPicks,
  FRAME_SANDBOX,
  fitToWidth,
  framedPage,
  listenForPicks,
  type PickedElement,
} from './copy-frame.ts';
import { unsentComments } from './phone-records.ts';
import { readShare, sendCommentsBack } from './send-back.ts';
import { CommentLine, Compose, Screen, SendBack, Sheet } from './sheets.tsx';

/**
 * Shows one shared copy on a phone and lets the reader comment on it and send the comments back.
 * `useCopy` loads the copy and its comments, `useFramedHtml` turns the page in view into the
 * frame's HTML, and taps inside the frame come back as `picked`. A pick or a thread leads to the
 * compose sheet, `post` stores the comment through `client`, and another `load` brings it into the
 * list. `sheet` decides which sheet lies over the page, and the page is inert while one does.
 */
export interface CopyViewerProps {
  client: PhoneShareClient;
  shareId: string;
  /** What had been sent by the time the copies were opened is here. */
  isReceived: boolean;
  onBack(): void;
}

/**
 * One value for all sheets, so two can't be open at once; null means the page itself can be used.
 */
type OpenSheet = 'comments' | 'compose' | 'send' | null;

const log = createLogger('private-share');

export function CopyViewer({ client, shareId, isReceived, onBack }: CopyViewerProps): ReactNode {
  const { t } = useTranslation();
  const { opened, isVerified, hasFailed, load } = useCopy(client, shareId, isReceived);
  // A path the reader asked for, which a later version may no longer contain. `page` below is what
  // is really shown.
  const [chosen, setChosen] = useState<string | null>(null);
  const [picked, setPicked] = useState<PickedElement | null>(null);
  // While this is set, `post` writes a reply and ignores any pick.
  const [replyTo, setReplyTo] = useState<LocalCommentRecord | null>(null);
  const [sheet, setSheet] = useState<OpenSheet>(null);
  const frame = useRef<HTMLIFrameElement>(null);
  const pages = opened?.pages ?? [];
  // A chosen page that a reload has dropped gives way to the first: with `chosen` at 'b.html' and
  // pages of only 'a.html', 'a.html' is shown. Without any page it is null, which blocks
  // commenting and shows the unreadable notice once the copy is open.
  const page = chosen && pages.includes(chosen) ? chosen : (pages[0] ?? null);
  const html = useFramedHtml(opened, page);

  // Runs on each load of the frame, because new `srcDoc` brings a new document without the
  // listeners and the fitting of the last one.
  const prepare = (): void => {
    const shown = frame.current?.contentDocument;
    if (!shown) return;
    listenForPicks(shown, setPicked);
    fitToWidth(shown);
  };
  // The pick lives in two places, as state here and as a mark in the framed document, and both
  // have to go together.
  const unpick = (): void => {
    setPicked(null);
    const shown = frame.current?.contentDocument;
    if (shown) clearPicks(shown);
  };
  // Sets `replyTo` each time, so null also drops a reply begun earlier. It leaves `picked` alone,
  // which is how the button in the footer comments on the picked part.
  const compose = (reply: LocalCommentRecord | null): void => {
    setReplyTo(reply);
    setSheet('compose');
  };
  const post = async (body: string): Promise<void> => {
    if (!page) return;
    // A reply names only its parent. Otherwise the pick is the anchor, with empty text stored as
    // null; with nothing picked there is no anchor and the comment is about the page as a whole.
    const about = replyTo
      ? { parentCommentId: replyTo.id }
      : { anchorElementId: picked?.id, anchorText: picked?.text || null, anchorLabel: picked?.label };
    try {
      await client.comment(shareId, page, { body, ...about });
    } catch (error) {
      log.warn('comment not kept', error);
      showToast(t('phoneCopies.notKept'), { kind: 'error' });
      // Thrown on so that the promise given to `Compose` rejects. The lines below are then
      // skipped, and the reply or pick is still there for another try.
      throw error;
    }
    // Reached only once the comment is kept. Reply and pick are cleared before the list opens, so
    // the next comment doesn't inherit them.
    setReplyTo(null);
    unpick();
    setSheet('comments');
    // Reads the copy again so that the list and both counts include the new comment. `load`
    // handles its own errors, so a failed read doesn't make a kept comment look lost.
    await load();
  };
  const send = async (note: string): Promise<boolean> => {
    const answer = await sendCommentsBack(client, shareId, note);
    if (answer.ok) {
      // The notice stands over what is at the foot of the screen, which shall not be the sheet.
      flushSync(() => setSheet(null));
      showToast(t('privateShare.sentTo', { names: opened?.copy.owner.name ?? '' }), { kind: 'success' });
    } else {
      // Only 'stopped' has words of its own; any other error gets the general message.
      const why = answer.error === 'stopped' ? 'privateShare.stoppedShort' : 'privateShare.failed';
      showToast(t(why), { kind: 'error' });
    }
    // Done after failure too, since the copy may have been stopped meanwhile. It isn't awaited, so
    // the sheet gets its answer without waiting for the read.
    void load();
    return answer.ok;
  };

  const title = opened?.manifest.title ?? '';
  const { copy } = opened ?? {};
  const mayComment = Boolean(copy && copy.myRole !== 'view' && page);
  const threads = opened && page ? threadsOf(opened.comments[page]!) : [];
  // Each thread counts as its first comment plus its replies: two threads with 0 and 3 replies
  // give 1 + 4 = 5.
  const count = threads.reduce((sum, { replies }) => sum + 1 + replies.length, 0);
  // Counted over the whole copy, whereas `count` covers only the page in view.
  const unsent = copy ? unsentComments(copy).length : 0;
  const isOwn = copy?.owner.userId === client.me.id;

  return (
    <Screen testId="phone-copy" label={title || t('phoneCopies.title')} onBack={onBack}>
      <div className="pc-fill" inert={sheet !== null}>
        <header className="pc-head">
          <IconButton label={t('phoneCopies.back')} onClick={onBack}>
            <ArrowLeft size={20} className="pc-ahead" />
          </IconButton>
          <div className="pc-names">
            <h1 dir="auto">{title}</h1>
            {copy && (
              <small>{isOwn ? t('phoneCopies.own') : t('phoneCopies.from', { name: copy.owner.name })}</small>
            )}
          </div>
        </header>
        {pages.length > 1 && (
          <label className="pc-pages">
            <span>{t('phoneCopies.page')}</span>
            <select
              className="ds-field"
              value={page ?? ''}
              onChange={({ target }) => {
                setChosen(target.value);
                // The picked id belongs to the page being left, and `post` would store it under
                // the new one. The mark needs no clearing, as the new page comes as a new
                // document.
                setPicked(null);
              }}
            >
              {pages.map((path) => (
                <option key={path} value={path}>
                  {nameOf(path, title)}
                </option>
              ))}
            </select>
          </label>
        )}
        {copy?.stopped && <p className="pc-told">{t('phoneCopies.stopped', { name: copy.owner.name })}</p>}
        {hasFailed || (opened && !page) ? (
          <div className="pc-empty">
            <strong>{t('phoneCopies.unreadable')}</strong>
            <p>{t('phoneCopies.unreadableHint')}</p>
          </div>
        ) : (
          <iframe
            ref={frame}
            className="pc-frame"
            title={title || t('phoneCopies.page')}
            sandbox={FRAME_SANDBOX}
            srcDoc={html}
            onLoad={prepare}
          />
        )}
        {opened && page && (
          <footer className="pc-foot" data-toast-avoid="">
            {picked && mayComment ? (
              <>
                <IconButton label={t('phoneCopies.unpick')} onClick={unpick}>
                  <X size={18} />
                </IconButton>
                <span className="pc-picked" dir="auto">
                  {picked.text || t('phoneCopies.thisPart')}
                </span>
                <Button look="primary" testId="phone-copy-comment" onClick={() => compose(null)}>
                  {t('phoneCopies.comment')}
                </Button>
              </>
            ) : (
              <>
                <Button testId="phone-copy-comments" onClick={() => setSheet('comments')}>
                  <MessageSquare size={18} aria-hidden="true" />
                  {t('phoneCopies.comments')}
                  {count > 0 && <span className="pc-number">{count}</span>}
                </Button>
                {mayComment && unsent > 0 && !copy?.stopped ? (
                  <Button look="primary" testId="phone-copy-send-back" onClick={() => setSheet('send')}>
                    <Send size={16} aria-hidden="true" />
                    {t('privateShare.sendBack')}
                  </Button>
                ) : (
                  mayComment && !copy?.stopped && <small>{t('phoneCopies.tapHint')}</small>
                )}
              </>
            )}
          </footer>
        )}
      </div>
      {sheet === 'comments' && (
        <Sheet
          testId="phone-copy-comment-list"
          title={t('phoneCopies.comments')}
          onClose={() => setSheet(null)}
        >
          {threads.length === 0 && <p className="pc-count">{t('phoneCopies.noComments')}</p>}
          {threads.map(({ comment, replies }) => (
            <article key={comment.id} className="pc-thread">
              <CommentLine comment={comment} verified={isVerified(comment)}>
                {replies.map((reply) => (
                  <CommentLine key={reply.id} comment={reply} verified={isVerified(reply)} />
                ))}
                {mayComment && <Button onClick={() => compose(comment)}>{t('phoneCopies.reply')}</Button>}
              </CommentLine>
            </article>
          ))}
          {mayComment && (
            <Button
              look="outline"
              onClick={() => {
                // Has to happen as well as passing null below: `post` would otherwise still anchor
                // the comment to the earlier pick.
                unpick();
                compose(null);
              }}
            >
              {t('phoneCopies.commentOnPage')}
            </Button>
          )}
        </Sheet>
      )}
      {sheet === 'compose' && (
        <Compose
          place={`${shareId}/${page}/${replyTo?.id ?? picked?.id ?? ''}`}
          quote={replyTo ? replyTo.body : picked?.text}
          onClose={() => setSheet(replyTo ? 'comments' : null)}
          onPost={post}
        />
      )}
      {sheet === 'send' && copy && (
        <SendBack
          place={`${shareId}/note`}
          name={copy.owner.name}
          count={unsent}
          onClose={() => setSheet(null)}
          onSend={send}
        />
      )}
    </Screen>
  );
}

/** The main page of a folder has the folder's name. */
function nameOf(path: string, title: string): string {
  // 'notes/Plan.HTM' becomes 'notes/Plan'. If the name comes out empty, as for a main page with no
  // folder above it, the title of the share stands in.
  return (isMainPageName(leafOf(path)) ? parentOf(path) : path.replace(/\.html?$/i, '')) || title;
}

/** The copy as it lies here, read again by `load`. Meanwhile the service is asked whose devices are whose. */
function useCopy(client: PhoneShareClient, shareId: string, isReceived: boolean) {
  const [opened, setOpened] = useState<OpenedCopy | null>(null);
  // Until the check has arrived no comment counts as verified. The outer arrow is the initializer
  // that React calls; the inner one is the value kept.
  const [isVerified, setVerified] = useState(() => (_: LocalCommentRecord) => false);
  const [hasFailed, setFailed] = useState(false);
  const isHere = useRef(true);
  // Numbers the loads, so that a slow early one can't overwrite a later one.
  const loads = useRef(0);
  const load = useCallback(async (): Promise<void> => {
    const number = ++loads.current;
    // If load 2 starts while load 1 is waiting, load 1 finds 1 against 2 and drops its result or
    // its failure. After unmounting, all are dropped.
    const isWanted = () => isHere.current && number === loads.current;
    try {
      const [copy, check] = [await client.open(shareId), await client.authorCheck()];
      if (!isWanted()) return;
      // React calls a function passed to a setter as an updater, so the new check is wrapped in
      // one that returns it.
      setVerified(() => (record: LocalCommentRecord) => check(record) === 'verified');
      setOpened(copy);
      // A null copy counts as a failure, and a good read clears an earlier one.
      setFailed(!copy);
    } catch (error) {
      log.warn('copy not opened', error);
      // `opened` is kept, so title and comments stay while the notice takes the place of the
      // frame.
      if (isWanted()) setFailed(true);
    }
  }, [client, shareId]);
  useEffect(() => {
    isHere.current = true;
    // Shows what is already here first, then asks the service through `readShare` and loads again.
    // If that request fails, the first result simply stays.
    void load().then(() =>
      readShare(client, shareId).then(
        () => (isHere.current ? load() : undefined),
        () => {},
      ),
    );
    return () => {
      isHere.current = false;
    };
  }, [client, shareId, load]);
  // Whoever opens a copy at once may have a newer version on its way.
  const wasReceived = useRef(isReceived);
  // Compares with the value at mount, so only a copy opened before receiving had finished is read
  // again. If it was true from the start, the first load is enough.
  useEffect(() => {
    if (isReceived && !wasReceived.current) void load();
  }, [isReceived, load]);
  return { opened, isVerified, hasFailed, load };
}

/** The frame keeps its page, and its place in it, until another page or version is shown. */
function useFramedHtml(opened: OpenedCopy | null, page: string | null): string | undefined {
  const [html, setHtml] = useState<string>();
  const files = useRef(opened?.files);
  // The effect reads the files through this ref and doesn't depend on them. Otherwise a reload
  // after posting a comment could rebuild the HTML and lose the reader's place.
  files.current = opened?.files;
  const version = opened?.copy.versionAt;
  useEffect(() => {
    // With nothing to frame, the HTML set before stays.
    if (!version || !page || !files.current) return;
    const framed = framedPage(files.current, page);
    setHtml(framed.html);
    // Becomes the effect's cleanup, so it runs when the version or page changes and on unmounting.
    return framed.release;
  }, [version, page]);
  return html;
}
