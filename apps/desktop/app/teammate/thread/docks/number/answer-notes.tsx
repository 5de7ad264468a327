// What the owner should think of before a value goes.
import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { fieldInlineKey } from '../../answers/field-words.ts';
import type { OwnerAnswerView } from '../../answers/owner-answer-view.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import './number.css';

export interface AnswerNotesProps {
  av: OwnerAnswerView;
  /** Who asks. */
  name: string;
  env: Pick<ThreadEnv, 't'>;
}

export function AnswerNotes({ av, name, env: { t } }: AnswerNotesProps): ReactNode {
  const { state, sensitiveNote, bankCheck, extra, fishing } = av;
  const isInDoubt = state.kind === 'answers' && state.mode === 'conflict';
  const notes = [
    fishing !== null && t('teammate.answer.fishing', { name, count: fishing }),
    isInDoubt && t('teammate.answer.conflict'),
    sensitiveNote && t(sensitiveNote, { name }),
    bankCheck && t('teammate.answer.bankCheck'),
    extra && t('teammate.answer.extra', { name, field: t(fieldInlineKey(extra)) }),
  ].filter((note) => typeof note === 'string');
  if (!notes.length) return null;
  return (
    <ul className="tt-notes" data-warns={fishing !== null || undefined}>
      {notes.map((note) => (
        <li key={note}>
          <TriangleAlert size={14} aria-hidden="true" />
          {note}
        </li>
      ))}
    </ul>
  );
}
