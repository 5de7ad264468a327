// An answer that was put together from several files: what each of them says.
import { FileText, Laptop } from 'lucide-react';
import type { ReactNode } from 'react';
import type { AnswerPart, ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import type { Translate } from '../../../core/words/translate.ts';

export interface PartsViewProps {
  t: Translate;
  answer: ChatAnswer;
  onOpen(ref: string): void;
  /** The last answer of the conversation says where it was found. */
  isLast?: boolean;
}

/**
 * Holds the value's place while the total is translated. It must be a character that no wording
 * contains: a second one would split the text into three pieces, and the last would be lost.
 */
const VALUE = '\0';

export function PartsView({ t, answer, onOpen, isLast }: PartsViewProps): ReactNode {
  const { grade, engine, parts = [], sum, value = '' } = answer;
  // Both are needed: with the flag but without a value, the uncited answer falls back to the plain
  // count of files.
  const isTotal = sum === true && value !== '';
  const count = parts.length;
  const total = (shown: string) => t('teammate.w3.chat.partsTotal', { count, value: shown });
  // Cutting the finished sentence lets each language put the value where it likes, while the value
  // alone is set bold and left to right. A wording like "3 files, \0 in all" gives "3 files, " and
  // " in all".
  const [before, after] = total(VALUE).split(VALUE);
  return (
    <div className="sm-parts" data-grade={grade} data-engine={engine} data-parts={count}>
      {grade === 'cited' && (
        <p>
          {t('teammate.w3.chat.citedFiles')}
          {isTotal && ` ${total(value)}`}
        </p>
      )}
      {grade !== 'cited' && (
        <p>
          {isTotal ? (
            <>
              {before}
              <strong dir="ltr">{value}</strong>
              {after}
            </>
          ) : (
            t('teammate.w3.chat.parts', { count })
          )}
        </p>
      )}
      {parts.map((part, index) => (
        <PartRow key={`${part.ref} ${index}`} t={t} part={part} index={index} onOpen={onOpen} />
      ))}
      {isLast && <LocalLine t={t} />}
    </div>
  );
}

/** Says that nothing has left the computer. */
export function LocalLine({ t }: { t: Translate }): ReactNode {
  return (
    <p className="sm-local">
      <Laptop size={14} aria-hidden="true" />
      {t('teammate.w3.chat.local')}
    </p>
  );
}

interface PartRowProps extends Pick<PartsViewProps, 't' | 'onOpen'> {
  part: AnswerPart;
  index: number;
}

/**
 * The label replaces the button's content for screen readers, so they hear which file opens, not
 * the value or the date.
 */
export function PartRow({ t, part, index, onOpen }: PartRowProps): ReactNode {
  const { ref, name, value, date } = part;
  return (
    <button
      type="button"
      className="sm-part"
      style={{ '--at': index } as React.CSSProperties}
      aria-label={t('teammate.w3.chat.openFile', { file: name })}
      onClick={() => onOpen(ref)}
    >
      <strong dir="ltr">{value}</strong>
      <FileText size={14} aria-hidden="true" />
      <span dir="auto">{name}</span>
      {date && <small>{dayOf(date)}</small>}
    </button>
  );
}

/** In the document's language; what is no date stays as it is. */
export function dayOf(date: string, locale = document.documentElement.lang): string {
  // A time is cut off and noon UTC put in its place. As the formatter uses UTC too,
  // 2024-03-05T23:30:00Z stays 5 March in every time zone.
  const day = date.slice(0, 10);
  const at = new Date(`${day}T12:00:00Z`);
  if (Number.isNaN(at.getTime())) return date;
  try {
    const style = { month: 'short', day: 'numeric', year: 'numeric', timeZone: 'UTC' } as const;
    return new Intl.DateTimeFormat(locale || undefined, style).format(at);
  } catch {
    // A malformed language tag makes Intl throw; the row then shows the bare day, such as
    // 2024-03-05.
    return day;
  }
}
