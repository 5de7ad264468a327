// The layers of the private copies on a phone: a screen over the whole app, and sheets that rise in it to write a comment
// and to send the comments back.
import { BadgeCheck } from 'lucide-react';
import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import type { LocalCommentRecord } from '#shared/comments/comment-record.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useKeptText } from './kept-text.ts';
import './phone.css';

const BODY_MAX = 10_000;
const NOTE_MAX = 500;

export interface ScreenProps {
  testId: string;
  label: string;
  /** The Escape key, when no sheet is open that it closes. */
  onBack(): void;
  children: ReactNode;
}

/** Closes the sheet that is open in a screen. */
const OpenSheet = createContext<{ current: (() => void) | null }>({ current: null });

/** What lies in it is kept clear of the device's edges. */
export function Screen({ testId, label, onBack, children }: ScreenProps): ReactNode {
  const layer = useRef<HTMLDivElement>(null);
  const back = useRef(onBack);
  back.current = onBack;
  const sheet = useRef<(() => void) | null>(null);
  useDialogA11y(layer, { onClose: () => (sheet.current ?? back.current)(), initialFocusRef: layer });
  return createPortal(
    <div
      ref={layer}
      className="pc-screen"
      role="dialog"
      aria-modal="true"
      aria-label={label}
      tabIndex={-1}
      data-testid={testId}
    >
      <OpenSheet value={sheet}>{children}</OpenSheet>
    </div>,
    document.body,
  );
}

export interface SheetProps {
  testId: string;
  title: string;
  onClose(): void;
  children: ReactNode;
}

/** Stands in a `Screen`, beside what it covers. */
export function Sheet({ testId, title, onClose, children }: SheetProps): ReactNode {
  const panel = useRef<HTMLElement>(null);
  const id = useId();
  const open = useContext(OpenSheet);
  useLayoutEffect(() => {
    open.current = onClose;
    return () => {
      open.current = null;
    };
  }, [open, onClose]);
  useLayoutEffect(() => {
    const before = document.activeElement;
    if (!panel.current?.contains(before)) panel.current?.focus();
    return () => {
      // What the sheet covers can take the focus again once the sheet is gone. Whoever is somewhere else by then stays there.
      requestAnimationFrame(() => {
        const { activeElement: now, body } = document;
        if ((!now || now === body) && before instanceof HTMLElement && before.isConnected) before.focus();
      });
    };
  }, []);
  return (
    <div className="pc-veil" onClick={(event) => event.target === event.currentTarget && onClose()}>
      <section
        ref={panel}
        className="pc-sheet"
        aria-labelledby={id}
        tabIndex={-1}
        data-testid={testId}
        data-toast-avoid=""
      >
        <span className="pc-grab" aria-hidden="true" />
        <h2 id={id}>{title}</h2>
        {children}
      </section>
    </div>
  );
}

export interface CommentLineProps {
  comment: LocalCommentRecord;
  /** It surely comes from the person it names. */
  verified: boolean;
  children?: ReactNode;
}

export function CommentLine({ comment, verified, children }: CommentLineProps): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="pc-comment">
      <p className="pc-author">
        <bdi data-testid="phone-comment-author">{comment.author.name}</bdi>
        {verified && <BadgeCheck size={15} role="img" aria-label={t('phoneCopies.verified')} />}
      </p>
      {comment.anchorText && (
        <blockquote className="pc-quote" data-lines="2" dir="auto">
          {comment.anchorText}
        </blockquote>
      )}
      <p className="pc-body" dir="auto" data-testid="phone-comment-body">
        {comment.body}
      </p>
      {children}
    </div>
  );
}

export interface ComposeProps {
  /** What is typed is kept under this name until it is posted. */
  place: string;
  /** What it is about. */
  quote?: string | null;
  onClose(): void;
  /** Fails when it could not be kept. */
  onPost(body: string): Promise<void>;
}

export function Compose({ place, quote, onClose, onPost }: ComposeProps): ReactNode {
  const { t } = useTranslation();
  const { text, write, forget } = useKeptText(place);
  const { isBusy, run } = useBusy();
  const field = useFocus();
  const post = () =>
    run(async () => {
      await onPost(text);
      forget();
    });
  return (
    <Sheet
      testId="phone-copy-compose"
      title={t('privateShare.phone.comment')}
      onClose={() => !isBusy && onClose()}
    >
      {quote && (
        <blockquote className="pc-quote" data-lines="3" dir="auto">
          {quote}
        </blockquote>
      )}
      <textarea
        ref={field}
        className="ds-field"
        rows={3}
        dir="auto"
        maxLength={BODY_MAX}
        aria-label={t('privateShare.phone.comment')}
        data-testid="phone-copy-compose-input"
        value={text}
        onChange={({ target }) => write(target.value)}
      />
      <Button
        look="primary"
        testId="phone-copy-compose-post"
        busy={isBusy}
        disabled={isBusy || !text.trim()}
        onClick={() => void post()}
      >
        {t('privateShare.phone.post')}
      </Button>
    </Sheet>
  );
}

export interface SendBackProps {
  place: string;
  /** The owner's. */
  name: string;
  /** How many comments go back. */
  count: number;
  onClose(): void;
  onSend(note: string): Promise<boolean>;
}

export function SendBack({ place, name, count, onClose, onSend }: SendBackProps): ReactNode {
  const { t } = useTranslation();
  const { text, write, forget } = useKeptText(place);
  const { isBusy, run } = useBusy();
  const send = () =>
    run(async () => {
      if (await onSend(text)) forget();
    });
  return (
    <Sheet
      testId="phone-copy-send"
      title={t('privateShare.sendBackTo', { name })}
      onClose={() => !isBusy && onClose()}
    >
      <p className="pc-count">
        {count === 1
          ? t('privateShare.comments_one', { count: '1' })
          : t('privateShare.comments', { count: String(count) })}
      </p>
      <textarea
        className="ds-field"
        rows={2}
        dir="auto"
        maxLength={NOTE_MAX}
        aria-label={t('privateShare.notePlaceholder')}
        placeholder={t('privateShare.notePlaceholder')}
        data-testid="phone-copy-send-note"
        value={text}
        onChange={({ target }) => write(target.value)}
      />
      <Button
        look="primary"
        testId="phone-copy-send-go"
        busy={isBusy}
        disabled={isBusy}
        onClick={() => void send()}
      >
        {t(isBusy ? 'privateShare.sending' : 'privateShare.sendBack')}
      </Button>
    </Sheet>
  );
}

/** Busy until the work has ended, well or not. */
function useBusy() {
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);
  const run = async (work: () => Promise<void>): Promise<void> => {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    try {
      await work();
    } catch {
      // Whoever handed in the work has told the person.
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };
  return { isBusy, run };
}

/** At once, while the tap that opened the sheet lets the phone show its keyboard. */
function useFocus() {
  const field = useRef<HTMLTextAreaElement>(null);
  useLayoutEffect(() => field.current?.focus(), []);
  useEffect(() => {
    const { current } = field;
    current?.setSelectionRange(current.value.length, current.value.length);
  }, []);
  return field;
}
