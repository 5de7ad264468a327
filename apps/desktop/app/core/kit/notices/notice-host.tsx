// Shows the toasts and the open question. The application mounts it once, beside its screens.

import { CircleAlert, CircleCheck, Info, TriangleAlert, X } from 'lucide-react';
import {
  type CSSProperties,
  type FormEvent,
  type ReactNode,
  useCallback,
  useId,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { useStore } from '../../store.ts';
import { useTranslation } from '../../words/provider.tsx';
import { Button, IconButton } from '../controls/button.tsx';
import { goBackTo } from '../dialogs/keyboard-place.ts';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../dialogs/quiet-dialog.tsx';
import { _buildPageIdentifierChip } from '../place/page-identifier-chip.ts';
import { toastLift, toastObstacles } from '../place/toast-lift.ts';
import './notices.css';
import { currentNotices, dismissToast, type Question, subscribeToNotices, type Toast } from './notices.ts';

/**
 * Only the newest question is drawn. Older ones wait in the store and come up again once it is
 * answered; the key gives each its own dialog, so no typed text passes from one to another.
 */
export function NoticeHost(): ReactNode {
  const { toasts, questions } = useSyncExternalStore(subscribeToNotices, currentNotices);
  const question = questions.at(-1);
  const lift = useToastLift(toasts.length > 0);
  return (
    <>
      <div
        className="ds-toasts"
        data-asked={question && ''}
        role="status"
        aria-live="polite"
        style={{ '--ds-toast-lift': `${lift}px` } as CSSProperties}
      >
        {toasts.map((toast) => (
          <ToastCard key={toast.id} toast={toast} />
        ))}
      </div>
      {question && <QuestionDialog key={question.id} question={question} />}
    </>
  );
}

/** Toasts rise above what stands at the window's foot, also when that or the window changes. */
function useToastLift(isAnyShown: boolean): number {
  const [lift, setLift] = useState(0);
  // The value itself isn't used below: a change of it runs the effect again, which measures the
  // lift anew.
  const obstacles = useStore(toastObstacles);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is measured anew when they are others.
  useLayoutEffect(() => {
    // Without toasts nothing is measured and no listener stays. The old lift remains until the
    // next toast, and is then corrected before the browser paints.
    if (!isAnyShown) return;
    const measure = (): void => setLift(toastLift());
    measure();
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, [isAnyShown, obstacles]);
  return lift;
}

/**
 * "loading" has no icon here; its card draws a spinner and gets no dismiss button.
 */
const ICONS = { info: Info, success: CircleCheck, warning: TriangleAlert, error: CircleAlert };

function ToastCard({ toast }: { toast: Toast }): ReactNode {
  const { t } = useTranslation();
  const dismiss = (): void => dismissToast(toast.id);
  const Icon = toast.kind === 'loading' ? null : ICONS[toast.kind];
  const card = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    // The cleanup of a layout effect runs while the card is still in the document, so the focus
    // can still be found inside it. A plain effect would clean up too late for that.
    const shown = card.current!;
    // Whoever has pressed one of its buttons by key goes on in the page.
    return () => {
      if (shown.contains(document.activeElement)) goBackTo({ element: null, isChosen: false }, shown);
    };
  }, []);
  return (
    <div
      ref={card}
      className="ds-toast"
      data-kind={toast.kind}
      data-code={toast.code}
      data-testid="toast"
      // A press on it leaves the keyboard where somebody writes.
      onMouseDown={(event) => event.preventDefault()}
    >
      {Icon ? <Icon size={18} aria-hidden="true" /> : <span className="ds-spinner" aria-hidden="true" />}
      <span className="ds-toast-text">{toast.message}</span>
      <span className="ds-toast-acts">
        {toast.action && (
          <Button
            onClick={() => {
              // The action runs before the toast goes, so one that throws leaves its toast
              // standing. If the action has already removed the toast, the dismissal changes
              // nothing.
              toast.action?.onClick();
              dismiss();
            }}
          >
            {toast.action.label}
          </Button>
        )}
        {toast.kind !== 'loading' && (
          <IconButton label={t('common.dismiss')} onClick={dismiss}>
            <X size={16} />
          </IconButton>
        )}
      </span>
    </div>
  );
}

/**
 * Answers null for declining, '' for a plain yes and the typed text for a prompt. A yes must
 * therefore never be null: `showConfirmOverlay` takes everything else as confirmed, even the empty
 * string.
 */
function QuestionDialog({ question }: { question: Question }): ReactNode {
  const { t } = useTranslation();
  const [value, setValue] = useState(question.text?.defaultValue ?? '');
  const fieldId = useId();
  // Ties the confirm button to the form although it stands in the footer, outside it. A click on
  // it and Enter in the field so both end in `confirm`.
  const formId = useId();
  const { text, danger, dismissible, answer } = question;
  // A dangerous question starts on cancel, so that a hasty Enter declines it, unless the caller
  // chose otherwise. When a text is asked for, neither button is marked and the field takes the
  // focus.
  const first = question.initialFocus ?? (danger ? 'cancel' : 'confirm');
  // Answering takes the question out of the store, and that is what closes the dialog.
  const decline = (): void => answer(null);
  const confirm = (event: FormEvent): void => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The text goes out as typed, spaces included. Trimming only decides whether a required value
    // is there: "  " keeps the button disabled, which also stops Enter from submitting.
    answer(text ? value : '');
  };
  return (
    <QuietDialog
      title={question.title ?? t('common.pleaseConfirm')}
      subtitle={text ? undefined : question.body}
      testId={question.testId ?? 'question'}
      width={420}
      layer={1000}
      dismissible={dismissible}
      isUnasked={question.isUnasked}
      onClose={decline}
      footer={
        <>
          <QuietGhost data-autofocus={!text && first === 'cancel' ? '' : undefined} onClick={decline}>
            {question.cancelLabel ?? t('common.cancel')}
          </QuietGhost>
          <QuietPrimary
            type="submit"
            form={formId}
            data-danger={danger || undefined}
            data-autofocus={!text && first === 'confirm' ? '' : undefined}
            disabled={text?.requireValue && value.trim() === ''}
          >
            {question.confirmLabel ?? t('common.ok')}
          </QuietPrimary>
        </>
      }
    >
      <form id={formId} onSubmit={confirm}>
        {question.pageIdentifier && <PageCard {...question.pageIdentifier} />}
        {text && (
          <QuietField label={question.body} htmlFor={fieldId}>
            <input
              id={fieldId}
              className={quietInputClass}
              data-autofocus=""
              value={value}
              onFocus={(event) => event.target.select()}
              onChange={(event) => setValue(event.target.value)}
            />
          </QuietField>
        )}
      </form>
    </QuietDialog>
  );
}

/**
 * The chip is a ready DOM node, not a React element, so it is put into an empty div that React has
 * no children for.
 */
function PageCard({ thumbnailUrl, displayName }: { thumbnailUrl?: string; displayName: string }): ReactNode {
  // React calls a ref function again whenever it is a new one. Kept stable, the chip is rebuilt
  // only for another name or picture, not at each letter typed into the dialog's field. On unmount
  // `card` is null and nothing is built.
  const fill = useCallback(
    (card: HTMLElement | null) => card?.replaceChildren(_buildPageIdentifierChip(displayName, thumbnailUrl)),
    [displayName, thumbnailUrl],
  );
  return <div ref={fill} className="ds-asked-page" />;
}
