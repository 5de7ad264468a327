// What one's own files answer to a question: the value, and where it stands.
import { Eye, EyeOff } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { maskRun } from '#shared/asks/sensitive/masks.ts';
import type { ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { fieldLabelKey } from '../../thread/answers/field-words.ts';
import './answer-view.css';
import { type ChipActions, ChipSentence, FileChip } from './chips.tsx';
import { citedQuote } from './cited-quote.ts';
import { LocalLine, PartsView } from './parts.tsx';
import { useReveal } from './use-reveal.ts';
import { sentence } from './value-sentence.ts';

export interface AnswerViewProps {
  t: Translate;
  answer: ChatAnswer;
  actions: ChipActions;
  /**
   * Only the last answer carries the line that `LocalLine` draws; left out, it counts as last.
   */
  isLast?: boolean;
}

/** By which its owner knows a covered number. */
const LAST_SHOWN = 2;

/** An answer that came before the panel was closed may be covered now that it is open again. `onShown`: its button has gone. */
export function ReturningAnswer(
  props: AnswerViewProps & { askedAt: number; concealBefore?: number; onShown?(): void },
): ReactNode {
  // What remains in `view` goes on to `AnswerView` untouched.
  const { askedAt, concealBefore = 0, onShown, t, answer, ...view } = props;
  const [isShown, setShown] = useState(false);
  // Holds the newest callback, so the effect can depend on `isShown` alone. Were `onShown` a
  // dependency, a new function from the parent would have it called again.
  const told = useRef(onShown);
  told.current = onShown;
  useEffect(() => {
    if (isShown) told.current?.();
  }, [isShown]);
  // With `askedAt` 100 and `concealBefore` 200 a masked answer is held back; asked at 201, it is
  // drawn as usual. The default of 0 holds back nothing that has a positive time.
  if (isShown || askedAt > concealBefore || !hiddenOnReopen(answer)) {
    return <AnswerView t={t} answer={answer} {...view} />;
  }
  // Such a value needs no card with a button: `Value` covers it and brings its own eye to press,
  // while the file stays within reach.
  if (isPlainValue(answer)) return <AnswerView t={t} answer={{ ...answer, masked: true }} {...view} />;
  const { fieldId } = answer;
  // Names what is hidden without saying it; an answer of no known field gets general words.
  const field = fieldId ? t(fieldLabelKey(fieldId)) : t('teammate.w3.chat.hiddenAnswer');
  return (
    <section className="sm-answer-card" data-testid="own-answer">
      <p>{t('teammate.w3.chat.hidden', { field })}</p>
      <Button look="outline" onClick={() => setShown(true)}>
        <Eye size={16} aria-hidden="true" />
        {t('teammate.w3.chat.show')}
      </Button>
    </section>
  );
}

/**
 * Draws nothing for "none", one sentence with its source for a single value, and otherwise the
 * parts or, without them, a chip for each row.
 */
export function AnswerView({ t, answer, actions, isLast = true }: AnswerViewProps): ReactNode {
  const { kind, parts, rows, masked } = answer;
  const [first] = rows;
  if (kind === 'none') return null;
  // An empty list of parts counts as no parts. A value with parts goes on to the layout below.
  if (kind === 'value' && !parts?.length) {
    return (
      <section className="sm-answer-card" data-testid="own-answer">
        <Value t={t} answer={answer} />
        {first && (
          <ChipSentence
            say={(file, folder) =>
              first.folder
                ? t('teammate.w3.chat.from', { file, folder })
                : t('teammate.w3.chat.fromFile', { file })
            }
            file={first}
            folder={first}
            actions={actions}
          />
        )}
        {isLast && <LocalLine t={t} />}
      </section>
    );
  }
  // Covers the parts in a copy, since the answer belongs to the caller and its values are needed
  // whole when they are shown again.
  const shown = masked
    ? { ...answer, parts: parts?.map((part) => ({ ...part, value: covered(part.value) })) }
    : answer;
  return (
    <section className="sm-answer-card" data-testid="own-answer">
      {kind === 'choose' && <p>{t('teammate.w3.chat.choose')}</p>}
      {kind === 'sensitive' && <p>{t('teammate.w3.chat.sensitive')}</p>}
      {parts?.length ? (
        <PartsView t={t} answer={shown} onOpen={actions.file} isLast={isLast} />
      ) : (
        <p className="sm-chips">
          {rows.map((row) => (
            <FileChip key={row.ref} row={row} actions={actions} />
          ))}
        </p>
      )}
    </section>
  );
}

/**
 * Draws the value inside its sentence. `masked` says that it can be covered at all and so has a
 * button; `shown` says whether it is readable now.
 */
function Value({ t, answer }: Pick<AnswerViewProps, 't' | 'answer'>): ReactNode {
  const { value = '', masked = false } = answer;
  const { shown, handlers } = useReveal(masked, matchMedia('(pointer: coarse)').matches);
  const { before, after } = sentence(answer, t);
  // The quote contains the value in clear, so it may appear only while the value itself does.
  const quote = shown ? citedQuote(answer) : null;
  return (
    <>
      <p className="sm-value" role="status">
        {before}
        <strong dir="ltr">{shown ? value : covered(value)}</strong>
        {after}
        {masked && (
          <IconButton label={t(shown ? 'teammate.w3.chat.hide' : 'teammate.w3.chat.show')} {...handlers}>
            {shown ? <EyeOff size={16} /> : <Eye size={16} />}
          </IconButton>
        )}
      </p>
      {quote && (
        <blockquote dir="auto">
          {quote.before}
          <mark>{quote.value}</mark>
          {quote.after}
        </blockquote>
      )}
    </>
  );
}

/**
 * A missing `masked` counts as not masked, but a sensitive answer is hidden even so.
 */
function hiddenOnReopen({ kind, masked }: ChatAnswer): boolean {
  return masked === true || kind === 'sensitive';
}

/**
 * One non-empty value without parts. A cited one doesn't count, so on return its whole card waits
 * behind the button.
 */
function isPlainValue({ kind, value, parts, grade }: ChatAnswer): boolean {
  return kind === 'value' && Boolean(value) && !parts?.length && grade !== 'cited';
}

/**
 * With two characters left, "C01X00T47" becomes "•••••••47".
 */
const covered = (value: string) => maskRun(value, LAST_SHOWN);
