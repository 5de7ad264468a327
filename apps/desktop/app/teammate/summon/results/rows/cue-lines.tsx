import type { ReactNode } from 'react';
import type { CueQuestion } from '#shared/teammate/records/mine.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { cueQuestionLines } from '../../words/cue-lines.ts';

/** What the found files lack of what was asked for, and what they have. */
export function CueLines({ question }: { question: CueQuestion }): ReactNode {
  const { t, locale } = useTranslation();
  const { missing, met } = cueQuestionLines(t, locale, question);
  return (
    <p className="sm-closest">
      <span>{missing}</span>
      {met && <span>{met}</span>}
    </p>
  );
}
