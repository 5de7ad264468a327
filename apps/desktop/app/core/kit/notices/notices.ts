// Short messages at the bottom of the screen, and questions that stop the person for a moment. Any code may call
// these; `NoticeHost` shows them.

export type ToastKind = 'loading' | 'info' | 'success' | 'warning' | 'error';

export interface ToastOptions {
  kind?: ToastKind;
  /** A short reason code of an error, such as "save_failed". */
  code?: string;
  durationMs?: number;
  /** One that `isUndo` is also taken by Ctrl+Z: nobody reaches a message in time by Tab. */
  action?: { label: string; onClick(): void; isUndo?: boolean };
}

export interface Toast extends ToastOptions {
  id: number;
  message: string;
  kind: ToastKind;
}

export interface Question {
  id: number;
  body: string;
  title?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  danger?: boolean;
  /** False: it can't be closed without choosing. */
  dismissible: boolean;
  initialFocus?: 'confirm' | 'cancel';
  /** It comes up by itself: none of its buttons has the focus. */
  isUnasked?: boolean;
  testId?: string;
  pageIdentifier?: { thumbnailUrl?: string; displayName: string };
  /** Set when a text is asked for. */
  text?: { defaultValue: string; requireValue: boolean };
  answer(value: string | null): void;
}

export interface ConfirmOptions extends Partial<Omit<Question, 'id' | 'body' | 'text' | 'answer'>> {
  /** Closes the question as if it had been declined. */
  signal?: AbortSignal;
}

export interface PromptOptions extends ConfirmOptions {
  defaultValue?: string;
  requireValue?: boolean;
}

export interface Notices {
  toasts: readonly Toast[];
  questions: readonly Question[];
}

const STAYS_MS: Record<ToastKind, number> = {
  loading: Number.POSITIVE_INFINITY,
  info: 4000,
  success: 3500,
  warning: 6000,
  error: 7000,
};
const MOST_TOASTS = 3;

let notices: Notices = { toasts: [], questions: [] };
let nextId = 1;
const hearers = new Set<() => void>();

export function currentNotices(): Notices {
  return notices;
}

export function subscribeToNotices(hear: () => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}

/**
 * Shows a message for a while; a "loading" one stays until it is dismissed. A text that is already shown isn't repeated. When it
 * has a button, that is now the new one's: "Undo" takes back what was done last.
 */
export function showToast(message: string, options: ToastOptions = {}): { dismiss(): void } {
  const kind = options.kind ?? 'info';
  const shown = notices.toasts.find((toast) => toast.message === message && toast.kind === kind);
  const isKept = shown !== undefined && !options.action;
  const id = isKept ? shown.id : nextId++;
  const dismiss = (): void => dismissToast(id);
  if (isKept) return { dismiss };
  const others = notices.toasts.filter((toast) => toast !== shown);
  change({ toasts: [...others, { ...options, id, message, kind }].slice(-MOST_TOASTS) });
  const stays = options.durationMs ?? STAYS_MS[kind];
  if (Number.isFinite(stays)) setTimeout(dismiss, stays);
  return { dismiss };
}

export function dismissToast(id: number): void {
  if (notices.toasts.some((toast) => toast.id === id)) {
    change({ toasts: notices.toasts.filter((toast) => toast.id !== id) });
  }
}

/** For Ctrl+Z beside a page. False when no message that is shown offers to take anything back. */
export function takeOfferedUndo(): boolean {
  const offer = notices.toasts.findLast(({ action }) => action?.isUndo);
  if (!offer) return false;
  dismissToast(offer.id);
  offer.action!.onClick();
  return true;
}

/** Asks a question; true when the person confirmed. */
export async function showConfirmOverlay(body: string, options: ConfirmOptions = {}): Promise<boolean> {
  return (await ask(body, options)) !== null;
}

/** Asks for a text; null when the person declined. */
export function showPromptOverlay(body: string, options: PromptOptions = {}): Promise<string | null> {
  const { defaultValue = '', requireValue = false, ...more } = options;
  return ask(body, more, { defaultValue, requireValue });
}

/** For somebody who leaves: what a message offers ("Undo", "Try again") was for them. */
export function dropOffers(): void {
  change({ toasts: notices.toasts.filter(({ action }) => !action) });
}

/** For a screen that is left with its questions open: what they ask about isn't there any more. */
export function declineQuestions(): void {
  for (const { answer } of notices.questions) answer(null);
}

function ask(body: string, options: ConfirmOptions, text?: Question['text']): Promise<string | null> {
  const { signal, ...more } = options;
  return new Promise((resolve) => {
    const id = nextId++;
    const answer = (value: string | null): void => {
      change({ questions: notices.questions.filter((question) => question.id !== id) });
      resolve(value);
    };
    if (signal?.aborted) return resolve(null);
    signal?.addEventListener('abort', () => answer(null), { once: true });
    change({ questions: [...notices.questions, { dismissible: true, ...more, id, body, text, answer }] });
  });
}

function change(part: Partial<Notices>): void {
  notices = { ...notices, ...part };
  for (const hear of hearers) hear();
}
