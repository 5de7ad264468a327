// The answers to a page as they arrive, for a class that looks at them together.
import { Presentation, Rows3, X } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { useMedia } from '../../core/kit/media-query.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { friendlyPageName } from '../../drive/files/readable-names.ts';
import { AnswerFeed } from './answer-feed.tsx';
import { type LiveState, type LiveTarget, liveTargetFromUrl } from './live-target.ts';
import { OneQuestion } from './one-question.tsx';
import { writeLiveState } from './open-live-answers.ts';
import { QuestionBars } from './question-bars.tsx';
import { QuestionHead } from './question-head.tsx';
import { COUNT_EVERY_MS, useBoard } from './use-board.ts';
import { Waiting } from './waiting.tsx';
import './live-answers.css';

export const PHONE_FEED = 4;
const NARROW = '(max-width: 860px)';

export interface LiveAnswersBoardProps {
  target: LiveTarget;
  /** The service's id of the page at a drive path; null when there is no such page. Fails when the service can't say. */
  findPage(filePath: string): Promise<string | null>;
  onClose(): void;
}

export function LiveAnswersBoard({ target, findPage, onClose }: LiveAnswersBoardProps): ReactNode {
  const { t, locale } = useTranslation();
  const { filePath } = target;
  const frame = useRef<HTMLDivElement>(null);
  const { pageId, isUnknown } = usePageId(filePath, findPage);
  const { board, arrived, ...reading } = useBoard(pageId || null);
  const hasFailed = isUnknown || reading.hasFailed;
  const isNarrow = useIsNarrow();
  const [{ present, q }, setState] = useState<LiveState>(target);
  useDialogA11y(frame, { onClose, initialFocusRef: frame });
  useEffect(() => writeLiveState(filePath, { present, q }), [filePath, present, q]);
  useEffect(() => () => writeLiveState(filePath, null), [filePath]);
  /** Back has led away from the page. It listens all the time: a press of Back can draw the board anew on its way. */
  const follow = useEffectEvent(() => {
    if (liveTargetFromUrl(location.href)?.filePath !== filePath) onClose();
  });
  useEffect(() => {
    const hear = () => follow();
    window.addEventListener('popstate', hear);
    return () => window.removeEventListener('popstate', hear);
  }, []);

  const folderName = leafOf(parentOf(filePath));
  const name = friendlyPageName({ pageName: board?.pageName, folderName, fileSlug: leafOf(filePath) });
  const questions = board?.questions ?? [];
  const isPresenting = present && questions.length > 0;
  const total = board?.total ?? 0;
  const feed = board && (
    <AnswerFeed feed={isNarrow ? board.feed.slice(0, PHONE_FEED) : board.feed} arrived={arrived} />
  );
  return (
    <div
      ref={frame}
      className="la"
      role="dialog"
      aria-modal="true"
      aria-label={t('liveAnswers.title')}
      data-testid="live-answers"
      tabIndex={-1}
    >
      <header className="la-head">
        <div>
          <p>
            <span className="la-dot" data-live="" aria-hidden="true" /> {t('liveAnswers.title')}
          </p>
          <h1 dir="auto">{name}</h1>
        </div>
        {total > 0 && (
          <p className="la-total" data-testid="live-total">
            {t(`liveAnswers.answered_${total === 1 ? 'one' : 'other'}`, { count: formatNumber(total, locale) })}
          </p>
        )}
        {questions.length > 0 && (
          <Button look="outline" onClick={() => setState({ present: !present, q })}>
            {present ? <Rows3 size={16} /> : <Presentation size={16} />}
            {t(present ? 'liveAnswers.endPresenting' : 'liveAnswers.present')}
          </Button>
        )}
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={20} />
        </IconButton>
      </header>
      {hasFailed && (
        <p className="la-failed" role="status">
          {t('liveAnswers.failed')}
        </p>
      )}
      {pageId === '' && (
        <p className="la-waiting" role="alert">
          {t('liveAnswers.noPage')}
        </p>
      )}
      {pageId !== '' && !board && !hasFailed && (
        <p className="la-waiting" role="status">
          <span className="ds-spinner" aria-hidden="true" />
          <span className="ds-hidden-text">{t('common.loading')}</span>
        </p>
      )}
      {board && total === 0 && (
        <Waiting published={board.published} publicUrl={board.publicUrl} isLocal={isLocalContext()} />
      )}
      {board && total > 0 && isPresenting && (
        <OneQuestion questions={questions} q={q} onShow={(next) => setState({ present, q: next })} />
      )}
      {board && total > 0 && !isPresenting && (
        <div className="la-body">
          {isNarrow && feed}
          <div className="la-list">
            {questions.length === 0 && <p className="la-none">{t('liveAnswers.noQuestions')}</p>}
            {questions.map((question) => (
              <article key={question.key} className="la-card">
                <QuestionHead question={question} />
                <QuestionBars question={question} />
              </article>
            ))}
          </div>
          {!isNarrow && feed}
        </div>
      )}
    </div>
  );
}

/** `pageId` is null until it is known, and empty when there is no such page. While the service can't say, it is asked again. */
function usePageId(
  filePath: string,
  findPage: LiveAnswersBoardProps['findPage'],
): { pageId: string | null; isUnknown: boolean } {
  const [found, setFound] = useState<{ pageId: string | null; isUnknown: boolean }>(NOT_FOUND_YET);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page's path alone names it.
  useEffect(() => {
    let isWanted = true;
    let timer: ReturnType<typeof setTimeout>;
    const find = async (): Promise<void> => {
      const id = await findPage(filePath).catch(() => undefined);
      if (!isWanted) return;
      setFound(id === undefined ? { pageId: null, isUnknown: true } : { pageId: id ?? '', isUnknown: false });
      if (id === undefined) timer = setTimeout(find, COUNT_EVERY_MS);
    };
    void find();
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [filePath]);
  return found;
}

const NOT_FOUND_YET = { pageId: null, isUnknown: false };

function useIsNarrow(): boolean {
  return useMedia(NARROW);
}
