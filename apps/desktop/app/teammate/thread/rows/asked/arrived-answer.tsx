// A value that came in place of a file, with where it is from.
import { type ReactNode, useEffect, useState } from 'react';
import { fieldDef } from '#shared/asks/fields/field-table.ts';
import type { AnswerPlaintext } from '#shared/teammate/records/offers.ts';
import { copyWords } from '../../../../core/host/copy-text.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../../core/log/logger.ts';
import '../../answers/answers.css';
import { provenanceLines } from '../../answers/evidence.ts';
import { fieldLabelKey } from '../../answers/field-words.ts';
import { firstOf } from '../../people/names.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import type { ArrivalItem } from '../../view-model/thread.ts';
import { noteSeen } from './seen.ts';

/**
 * Shows the first item of an answer with its origin, and copies its value on a press. The press
 * notes the target as seen, then copies through the host's own way for secrets where the field is
 * sensitive and the host has one, or else the common way. The outcome goes into `isCopied`, which
 * changes the button's words until a timer sets it back.
 */
const COPIED_MS = 2000;

const log = createLogger('teammate');

export interface ArrivedAnswerViewProps {
  env: ThreadEnv;
  item: ArrivalItem;
  answer: AnswerPlaintext;
}

export function ArrivedAnswerView({ env, item: { target }, answer }: ArrivedAnswerViewProps): ReactNode {
  const { t, host, say } = env;
  const [isCopied, setCopied] = useState(false);
  // A second copy that works within this time changes no state, so the timer isn't begun anew:
  // after presses at 0 and 1500 ms, the words go back at about 2000.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  const { items, computer, approvedAt } = answer;
  const [value] = items;

  async function copy(): Promise<void> {
    noteSeen(target.id);
    const isSecret = Boolean(fieldDef(value.fieldId)?.sensitive);
    // A rejected secret copy becomes false, so it is told like any other failure.
    const isDone =
      isSecret && host.copySecret
        ? await host.copySecret(value.value).catch(() => false)
        : await copyWords(value.value);
    // Set before the return, so that a failed copy also takes back the "copied" of an earlier one.
    setCopied(isDone);
    if (isDone) return;
    log.warn('[teammate-answer] copy failed');
    // Something older would be pasted in its place.
    say(t('teammate.w3.summon.notCopied'));
  }

  const lines = provenanceLines(value, computer, firstOf(target.ownerName), (locale) =>
    timeOf(approvedAt, locale),
  );
  return (
    <div className="ta-card tt-answer">
      <span className="ta-card-label">{t(fieldLabelKey(value.fieldId))}</span>
      <strong className="ta-value" dir="ltr">
        {value.value}
      </strong>
      <div className="ta-from">
        {lines.map((pieces, at) => (
          <span key={at} dir="auto">
            {pieces.map(({ key, params }) => t(key, params)).join(' · ')}
          </span>
        ))}
      </div>
      <Button look="outline" onClick={() => void copy()}>
        {t(isCopied ? 'teammate.answer.copied' : 'teammate.answer.copy')}
      </Button>
    </div>
  );
}

/**
 * Days are compared in local time: what was approved at 23:50 shows a date, not a time, when drawn
 * at 00:10.
 */
function timeOf(iso: string, locale: string): string {
  const at = new Date(iso);
  const isToday = at.toDateString() === new Date().toDateString();
  try {
    return isToday
      ? at.toLocaleTimeString(locale, { hour: 'numeric', minute: '2-digit' })
      : at.toLocaleDateString(locale, { day: 'numeric', month: 'short' });
  } catch {
    // A malformed locale tag throws a RangeError; the time is then left empty, and the card still
    // draws.
    return '';
  }
}
