// One question for the whole room. Arrows, the keys of a presenter and a swipe lead to the others.
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { QuestionBars } from './question-bars.tsx';
import { QuestionHead } from './question-head.tsx';
import type { BoardQuestion } from './use-board.ts';

const LEAST_SWIPE = 60;
const FLATNESS = 1.5;

export interface OneQuestionProps {
  questions: readonly BoardQuestion[];
  /** Counted from 0. */
  q: number;
  onShow(q: number): void;
}

export function OneQuestion({ questions, q, onShow }: OneQuestionProps): ReactNode {
  const { t, locale } = useTranslation();
  const at = stepQuestion(q, 0, questions.length);
  const question = questions[at]!;
  const begun = useRef<{ x: number; y: number } | null>(null);
  const go = (by: number): void => {
    const next = stepQuestion(at, by, questions.length);
    if (next !== at) onShow(next);
  };
  const latest = useRef(go);
  latest.current = go;
  useEffect(() => {
    const onKey = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent): void => {
      if (altKey || ctrlKey || metaKey) return;
      const forward = isRightToLeft() ? 'ArrowLeft' : 'ArrowRight';
      const back = isRightToLeft() ? 'ArrowRight' : 'ArrowLeft';
      if (key === forward || key === 'PageDown') latest.current(1);
      else if (key === back || key === 'PageUp') latest.current(-1);
    };
    window.addEventListener('keydown', onKey);
    return () => window.removeEventListener('keydown', onKey);
  }, []);
  const num = (value: number) => formatNumber(value, locale);
  return (
    <section
      className="la-one"
      aria-label={t('liveAnswers.questions')}
      onTouchStart={({ touches }) => {
        const first = touches.item(0);
        begun.current = first ? { x: first.clientX, y: first.clientY } : null;
      }}
      onTouchEnd={({ changedTouches }) => {
        const last = changedTouches.item(0);
        const from = begun.current;
        begun.current = null;
        if (from && last) go(swipeStep(last.clientX - from.x, last.clientY - from.y, isRightToLeft()));
      }}
    >
      <div className="la-room" key={question.key} aria-live="polite">
        <QuestionHead question={question} />
        <QuestionBars question={question} />
      </div>
      <nav className="la-steps">
        <IconButton label={t('liveAnswers.previous')} disabled={at === 0} onClick={() => go(-1)}>
          <ChevronLeft className="la-arrow" size={24} />
        </IconButton>
        <span data-testid="live-place">
          {t('liveAnswers.place', { at: num(at + 1), count: num(questions.length) })}
        </span>
        <IconButton label={t('liveAnswers.next')} disabled={at === questions.length - 1} onClick={() => go(1)}>
          <ChevronRight className="la-arrow" size={24} />
        </IconButton>
      </nav>
    </section>
  );
}

/** The first and the last question are where it ends. */
export function stepQuestion(q: number, by: number, count: number): number {
  return Math.max(0, Math.min(count - 1, q + by));
}

/** 1 for the next question, -1 for the one before, 0 for a move that was no swipe. */
export function swipeStep(x: number, y: number, isRightToLeft: boolean): number {
  if (Math.abs(x) < LEAST_SWIPE || Math.abs(x) < FLATNESS * Math.abs(y)) return 0;
  return x < 0 === isRightToLeft ? -1 : 1;
}

function isRightToLeft(): boolean {
  return document.documentElement.dir === 'rtl';
}
