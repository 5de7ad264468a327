// What the owner should think of before a value goes.
import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { fieldInlineKey } from '../../answers/field-words.ts';
import type { OwnerAnswerView } from '../../answers/owner-answer-view.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import './number.css';

export interface AnswerNotesProps {
  av: OwnerAnswerView;
  /** Who asks; null where it is the owner themself, who needs no warning of anybody. */
  name: string | null;
  env: Pick<ThreadEnv, 't'>;
}

/**
 * The order of the list is the order on screen, and a reason that doesn't apply leaves false or
 * another non-string behind, which the filter drops.
 */
export function AnswerNotes({ av, name, env: { t } }: AnswerNotesProps): ReactNode {
  const { state, sensitiveNote, bankCheck, extra, fishing } = av;
  const isInDoubt = state.kind === 'answers' && state.mode === 'conflict';
  const doubt = isInDoubt && t('teammate.answer.conflict');
  // With a null name this is false as a whole, so the list below falls back to the conflict note
  // alone. Notes about the asker need a name to put in their words.
  const about = name !== null && [
    fishing !== null && t('teammate.answer.fishing', { name, count: fishing }),
    doubt,
    sensitiveNote && t(sensitiveNote, { name }),
    bankCheck && t('teammate.answer.bankCheck'),
    extra && t('teammate.answer.extra', { name, field: t(fieldInlineKey(extra)) }),
  ];
  const notes = (about || [doubt]).filter((note) => typeof note === 'string');
  if (!notes.length) return null;
  // The attribute is there just when a name is given and fishing isn't null; undefined makes React
  // leave it out, so the style can ask for its mere presence.
  return (
    <ul className="tt-notes" data-warns={(about && fishing !== null) || undefined}>
      {notes.map((note) => (
        <li key={note}>
          <TriangleAlert size={14} aria-hidden="true" />
          {note}
        </li>
      ))}
    </ul>
  );
}
