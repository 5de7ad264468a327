// The words of one answer beside its bar.
import type { ReactNode } from 'react';
import { NO_ANSWER } from '#shared/responses/reports.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { LiveBar } from './questions.ts';

/** "B" or "A, C": what people read off the page. */
const SHORT_KEY = /^[\p{L}\d](?:, [\p{L}\d])*$/u;

export interface BarAnswerProps {
  bar: LiveBar;
  t: Translate;
  className?: string;
}

export function BarAnswer({ bar: { label, text }, t, className }: BarAnswerProps): ReactNode {
  if (!text) {
    return (
      <span className={className} dir="auto">
        {label === NO_ANSWER ? t('liveAnswers.noAnswer') : label}
      </span>
    );
  }
  return (
    <span className={className}>
      {SHORT_KEY.test(label) && (
        <>
          <b dir="ltr">{label}</b>{' '}
        </>
      )}
      <bdi dir="auto">{text}</bdi>
    </span>
  );
}
