// The frame of the docks, in which the person decides what goes back: the way to the next ask, the body, and the actions.
import { ChevronRight } from 'lucide-react';
import { type ReactNode, useContext, useId, useLayoutEffect, useRef, useState } from 'react';
import { isTextEntry } from '../../../../core/phone/typing.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { AnswerTo } from '../../rows/answer-to.tsx';
import { type LookAgain, QueueCtx } from './dock-props.ts';
import './docks.css';

export interface ShellProps {
  isNew: boolean;
  leaving: boolean;
  /** The id of the dock's title. */
  labelId: string;
  /** The id of the target that is decided. */
  target: string;
  /** How far a new look has come. */
  phase?: LookAgain['phase'];
  /** Nothing can be sent until the asker's new key is accepted. */
  keyBlocked?: boolean;
  takesKeyboard?: boolean;
  /** The actions. */
  foot: ReactNode;
  children: ReactNode;
}

export function Shell(props: ShellProps): ReactNode {
  const { isNew, leaving, labelId, target, phase = 'idle', keyBlocked, takesKeyboard, foot, children } = props;
  const { t } = useTranslation();
  const body = useRef<HTMLDivElement>(null);
  const isScrolling = useScrolling(body);
  const swallowStray = useStrayPress();
  useLayoutEffect(() => {
    if (takesKeyboard) body.current!.querySelector<HTMLElement>('[role][tabindex="0"]')?.focus();
  }, [takesKeyboard]);
  const dock = useRef<HTMLElement>(null);
  useKeyboardAfter(dock);
  const wordsId = useId();
  const words = useContext(QueueCtx)?.words ?? null;
  return (
    <section
      ref={dock}
      className="tt-dock"
      aria-labelledby={labelId}
      aria-describedby={words === null ? undefined : wordsId}
      data-testid="teammate-dock"
      data-target={target}
      data-phase={phase}
      data-new={isNew || undefined}
      data-leaving={leaving || undefined}
    >
      <QueueButton />
      {words !== null && <AnswerTo id={wordsId} words={words} />}
      <div
        ref={body}
        className="tt-dock-body"
        data-scrolls={isScrolling || undefined}
        onClickCapture={swallowStray}
      >
        {children}
      </div>
      <div role="status" className="tt-states">
        {phase !== 'idle' && <p>{t(PHASES[phase])}</p>}
        {keyBlocked && <p>{t('teammate.send.keyChanged')}</p>}
      </div>
      <div className="tt-acts" onClickCapture={swallowStray}>
        {foot}
      </div>
    </section>
  );
}

const PHASES = {
  reading: 'teammate.again.reading',
  waiting: 'teammate.again.waiting',
  slow: 'teammate.again.slow',
  looking: 'teammate.again.looking',
} as const;

function QueueButton(): ReactNode {
  const { t } = useTranslation();
  const queue = useContext(QueueCtx);
  if (!queue || queue.q.n <= 1) return null;
  const { name, q } = queue;
  return (
    <button
      type="button"
      className="tt-queue"
      aria-label={t('teammate.thread.queueNext', { name, i: q.i ?? 1, n: q.n })}
      onClick={q.next}
    >
      {t('teammate.review.count', { i: q.i ?? 1, n: q.n })}
      <ChevronRight size={14} aria-hidden="true" />
    </button>
  );
}

/**
 * Whoever has answered goes on in the line below: there, no key sends another person's file. Whoever was writing here hasn't
 * answered, and the rest of their words isn't for the asker. A phone's keyboard comes up for nobody who hasn't had it.
 */
function useKeyboardAfter(dock: React.RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const here = dock.current!;
    const thread = here.closest('[data-testid="teammate-thread"]');
    // What was pressed is switched off while it is carried out, and loses the keyboard before the dock goes.
    let isHere = false;
    let isByKey = false;
    const note = (focused: Element | null): void => {
      isHere = here.contains(focused) && !isTextEntry(focused);
      isByKey = focused?.matches(':focus-visible') ?? false;
    };
    const follow = ({ target }: FocusEvent): void => note(target as Element);
    note(document.activeElement);
    document.addEventListener('focusin', follow);
    return () => {
      document.removeEventListener('focusin', follow);
      if (!isHere || (!isByKey && matchMedia('(pointer: coarse)').matches)) return;
      setTimeout(() => {
        if (document.activeElement !== document.body) return;
        thread?.querySelector<HTMLElement>('[data-testid="teammate-need"]')?.focus();
      });
    };
  }, [dock]);
}

/** The second press of a double click was meant for what the first one fell on: in its place, it decides nothing. */
function useStrayPress(): (event: React.MouseEvent) => void {
  const first = useRef<Element | null>(null);
  return (event) => {
    const pressed = (event.target as Element).closest('button, a, input, [role]');
    if (event.detail < 2) first.current = pressed;
    if (event.detail < 2 || pressed === first.current) return;
    event.preventDefault();
    event.stopPropagation();
  };
}

/** Whether the body holds more than it shows; a difference of two pixels is only rounding. */
function useScrolling(body: React.RefObject<HTMLDivElement | null>): boolean {
  const [isScrolling, setScrolling] = useState(false);
  useLayoutEffect(() => {
    const element = body.current!;
    const measure = (): void => setScrolling(element.scrollHeight > element.clientHeight + 2);
    const sizes = new ResizeObserver(measure);
    const watch = (): void => {
      sizes.disconnect();
      for (const part of [element, ...element.children]) sizes.observe(part);
      measure();
    };
    watch();
    const parts = new MutationObserver(watch);
    parts.observe(element, { childList: true });
    return () => {
      sizes.disconnect();
      parts.disconnect();
    };
  }, [body]);
  return isScrolling;
}
