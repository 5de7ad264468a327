// Before a PDF is sent: its pages with a bar over every sensitive number. The person uncovers what the receiver needs, and
// sends a copy that holds pictures of the pages and nothing beneath the bars. The file itself stays here.
import { X } from 'lucide-react';
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type ReactNode, useEffect, useId, useMemo, useRef, useState } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { holdQuietModal } from '../../core/kit/dialogs/quiet-modal.ts';
import '../../core/kit/dialogs/dialogs.css';
import { useAction } from '../../core/service/use-action.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { listParts } from '../../core/words/lists.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { OnScreen } from '../on-screen.tsx';
import { closePdf, openPdf } from '../pdf/open-pdf.ts';
import './blackout.css';
import { type BlackoutCopy, makeCopy } from './make-copy.ts';
import { PageView } from './page-view.tsx';
import { type BlackoutPlan, distinctValues, planBlackout } from './plan-blackout.ts';
import { ValueList } from './value-list.tsx';

export interface BlackoutReviewProps {
  /** Of one file for as long as the review is open. */
  bytes: Uint8Array;
  name: string;
  /** The review closes when it is done. */
  send(copy: BlackoutCopy, signal: AbortSignal): Promise<unknown>;
  onClose(): void;
}

export function BlackoutReview(props: BlackoutReviewProps): ReactNode {
  return (
    <OnScreen>
      <Review {...props} />
    </OnScreen>
  );
}

/**
 * Holds the state of one review. The opened file and its plan come from usePlanned, the person's
 * choices lie in kept, and sending draws a new copy from both. Closing it aborts whatever is still
 * being made or sent.
 */
function Review({ bytes, name, send, onClose }: BlackoutReviewProps): ReactNode {
  const { t } = useTranslation();
  const file = usePlanned(bytes);
  // Holds the keys of values, not the ids of bars, so uncovering a number uncovers it on each page
  // where it stands. It starts empty: everything found is covered until the person says otherwise.
  const [kept, setKept] = useState<ReadonlySet<string>>(new Set());
  // The page being drawn for the copy, or null while none is being made.
  const [making, setMaking] = useState<number | null>(null);
  const closing = useRef<AbortController>(null);
  useEffect(() => {
    // Made in the effect and not during render, because an aborted controller can't be used again.
    // If React runs the effect a second time, as Strict Mode does in development, the review gets
    // a fresh one.
    const stop = new AbortController();
    closing.current = stop;
    return () => stop.abort();
  }, []);
  const sending = useAction(
    'blackout',
    async ({ pdf, plan }: PlannedFile) => {
      // Taken once at the start, so drawing and sending follow the same signal. The effect has run
      // long before anybody can press the button, hence the assertion.
      const { signal } = closing.current!;
      try {
        const ending = t('teammate.blackout.firstPages', { count: plan.pages.length, total: pdf.numPages });
        // The copy is finished before send is called. If drawing fails or is aborted by an error,
        // nothing is handed over.
        await send(await makeCopy(pdf, plan, kept, { signal, onPage: setMaking, ending }), signal);
      } finally {
        // Also after a failure, or the line about the page being made would stay beside the
        // message that it wasn't sent.
        setMaking(null);
      }
    },
    t('teammate.blackout.notSent'),
  );
  const toggle = (key: string): void => {
    // The copy is made from the kept values at the moment of the click. A change during the
    // sending would show bars that don't match what is sent, so it is ignored. A new Set is built
    // each time, as React wouldn't notice a change within the old one.
    if (!sending.isBusy)
      setKept((now) => new Set(now.has(key) ? [...now].filter((one) => one !== key) : [...now, key]));
  };
  /** Whoever has closed the review meanwhile may have opened another one. */
  const sendAndClose = async (planned: PlannedFile): Promise<void> => {
    // Read before the wait, so that it is the signal of the review in which the button was
    // pressed. After a failure the review stays open and shows the reason.
    const { signal } = closing.current!;
    if ((await sending.run(planned)) && !signal.aborted) onClose();
  };
  // Empty while the file is being read and when it couldn't be read. In both cases the Send button
  // is disabled, so no copy is made without a plan.
  const planned = file.answer;
  return (
    <ReviewFrame title={t('teammate.blackout.title')} name={name} onClose={onClose}>
      {planned ? (
        <Planned {...planned} kept={kept} onToggle={toggle} />
      ) : (
        <p className="tb-waits" role={file.failure ? 'alert' : 'status'}>
          {!file.failure && <span className="ds-spinner" aria-hidden="true" />}
          {file.failure ?? t('teammate.blackout.looking')}
        </p>
      )}
      <div className="qd-foot">
        {sending.failure && (
          <p className="tb-failure" role="alert">
            {sending.failure}
          </p>
        )}
        {making !== null && planned && (
          <p className="tb-making" role="status">
            {t('teammate.blackout.making', { n: making, count: planned.plan.pages.length })}
          </p>
        )}
        <Button onClick={onClose}>{t('teammate.blackout.cancel')}</Button>
        <Button
          look="primary"
          busy={sending.isBusy}
          disabled={!planned}
          testId="teammate-blackout-send"
          onClick={() => planned && void sendAndClose(planned)}
        >
          {t('teammate.blackout.send')}
        </Button>
      </div>
    </ReviewFrame>
  );
}

interface FrameProps {
  title: string;
  name: string;
  onClose(): void;
  children: ReactNode;
}

function ReviewFrame({ title, name, onClose, children }: FrameProps): ReactNode {
  const { t } = useTranslation();
  const frame = useRef<HTMLDivElement>(null);
  const titleId = useId();
  // The ref holds the newest onClose. Whatever the dialog hook keeps hold of, the function given
  // to it looks up the current one when it is called.
  const close = useRef(onClose);
  close.current = onClose;
  // Passed as the effect itself: it takes hold when the frame appears, and what it returns is run
  // by React when the frame goes.
  useEffect(holdQuietModal, []);
  // The first focus goes to the frame and not to a button, which is why the frame has a tabIndex
  // of -1.
  useDialogA11y(frame, { onClose: () => close.current(), initialFocusRef: frame });
  return (
    <div className="qd-veil">
      <div
        ref={frame}
        className="qd-sheet tb-review"
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        data-testid="teammate-blackout"
      >
        <div className="qd-head">
          <h2 className="qd-title" id={titleId}>
            {title}
            <small>
              <bdi>{name}</bdi>
            </small>
          </h2>
          <IconButton label={t('common.close')} onClick={onClose}>
            <X size={18} />
          </IconButton>
        </div>
        {children}
      </div>
    </div>
  );
}

/**
 * The document has to stay open as long as the plan is in use: the page views draw from it, and so
 * does the copy.
 */
interface PlannedFile {
  pdf: PDFDocumentProxy;
  plan: BlackoutPlan;
}

function Planned({
  pdf,
  plan,
  kept,
  onToggle,
}: PlannedFile & { kept: ReadonlySet<string>; onToggle(key: string): void }) {
  const { t } = useTranslation();
  // The ids of all bars in the order of the plan, handed to each page whole, since a page gets
  // only its own bars. Remembered per plan, so a toggle doesn't hand the pages a new array.
  const order = useMemo(() => plan.bars.map(({ id }) => id), [plan]);
  // Counts what is still covered. If the person has uncovered everything this is 0, and the text
  // is the plural one with 0; the words for "none" are kept for a plan that found no bars at all.
  const covered = distinctValues(plan.bars.filter(({ key }) => !kept.has(key)));
  return (
    <div className="tb-body">
      <div className="tb-side">
        <div className="tb-told">
          <p role="status">
            {plan.bars.length === 0
              ? t('teammate.blackout.none')
              : t(covered === 1 ? 'teammate.blackout.covers_one' : 'teammate.blackout.covers', {
                  count: covered,
                })}
          </p>
          <Warnings pdf={pdf} plan={plan} />
        </div>
        <ValueList bars={plan.bars} kept={kept} onToggle={onToggle} />
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, so the keyboard must reach it. */}
      <section className="tb-pages" aria-label={t('teammate.blackout.pages')} tabIndex={0} dir="ltr">
        {plan.pages.map(({ n, widthPt, heightPt }, place) => (
          <PageView
            key={n}
            pdf={pdf}
            n={n}
            aspect={widthPt / heightPt}
            count={plan.pages.length}
            place={place}
            t={t}
            bars={plan.bars.filter(({ page }) => page === n)}
            order={order}
            kept={kept}
            onToggle={onToggle}
          />
        ))}
      </section>
    </div>
  );
}

/** A page without bars may only be one that couldn't be read. */
function Warnings({ pdf, plan }: PlannedFile): ReactNode {
  const { t, locale } = useTranslation();
  // Gives the numbers of the pages with this mark as one text, joined the way the language joins a
  // list. If no page has the mark the text is empty, and its warning isn't drawn.
  const pagesThat = (unread: 'partly' | 'picture'): string =>
    listParts(
      plan.pages.filter((page) => page.unread === unread).map(({ n }) => String(n)),
      locale,
    )
      .map(({ value }) => value)
      .join('');
  const [pictures, partly] = [pagesThat('picture'), pagesThat('partly')];
  return (
    <>
      {pictures && <p className="tb-warning">{t('teammate.blackout.picture', { pages: pictures })}</p>}
      {partly && <p className="tb-warning">{t('teammate.blackout.partly', { pages: partly })}</p>}
      {plan.pages.length < pdf.numPages && (
        <p className="tb-warning">
          {t('teammate.blackout.firstPages', { count: plan.pages.length, total: pdf.numPages })}
        </p>
      )}
    </>
  );
}

/**
 * The names given to useAnswer are fixed and don't tell one file from another. This rests on the
 * bytes staying the same for as long as the review is open.
 */
function usePlanned(bytes: Uint8Array) {
  const { t } = useTranslation();
  return useAnswer<PlannedFile>(
    'blackout',
    'file',
    async (signal) => {
      const pdf = await openPdf(bytes);
      // Returns nothing, as a listener should; the result of closing isn't awaited.
      const close = (): void => void closePdf(pdf);
      // Opening takes time, and the review may be closed meanwhile. The abort event has then
      // passed already and a listener added now would never be called, so the document is closed
      // directly.
      if (signal.aborted) close();
      else signal.addEventListener('abort', close);
      // The document is handed on open and isn't closed after planning; only the abort ends it.
      return { pdf, plan: await planBlackout(pdf) };
    },
    t('teammate.blackout.notRead'),
  );
}
