// The last look before a build: every answer in a line. A line opens to be changed, and folds away again.
import { type ReactNode, useState } from 'react';
import type { Intake, IntakeAnswers } from '#shared/service/intake.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { languageName, summaryRows } from '../../create/intake/answers.ts';
import { isAnswered } from './chips.ts';
import { IntakeOptions } from './options.tsx';
import { IntakeQuestionBlock } from './question.tsx';

interface ConfirmProps {
  intake: Intake;
  given: IntakeAnswers;
  onAnswer(given: IntakeAnswers): void;
  missing: string | null;
}

const EXTRAS = '__extras__';
const LANGUAGE = '__language__';

export function IntakeConfirm({ intake, given, onAnswer, missing }: ConfirmProps): ReactNode {
  const { t, locale } = useTranslation();
  const [open, setOpen] = useState<readonly string[]>([]);
  const { questions, features = [], widgets = [], outputKind } = intake;
  const offered = [...features, ...widgets];
  const chosen = offered.filter(({ id }) => given.features[id] || given.widgets[id]);
  const rows = summaryRows({
    questions,
    answers: given,
    keep: questions.map(({ id }) => id),
    language: otherLanguage(intake, locale),
    languageLabel: t('intake.confirm.language'),
    extras: chosen.map(({ label }) => label),
    extrasOffered: offered.length,
    extrasLabel: t('intake.confirm.extras'),
  });
  const fold = (id: string): void => setOpen((now) => now.filter((other) => other !== id));
  return (
    <ul className="iq-summary" aria-label={t('intake.confirm.title')}>
      {rows.map(({ id, label, values, question: asked }) => {
        const question = questions.find((one) => one.id === id);
        if (!open.includes(id) && missing !== id) {
          return (
            <li key={id}>
              <button
                type="button"
                title={asked}
                disabled={id === LANGUAGE}
                onClick={() => setOpen((now) => [...now, id])}
              >
                <span>{label}</span>
                <span className="iq-picks">
                  {values.map((value) => (
                    <b key={value}>{value}</b>
                  ))}
                </span>
                {id !== LANGUAGE && <span className="ds-hidden-text">{t('intake.confirm.change')}</span>}
              </button>
            </li>
          );
        }
        return (
          <li key={id}>
            {question ? (
              <IntakeQuestionBlock
                question={question}
                outputKind={outputKind}
                given={given}
                onAnswer={onAnswer}
                isMissing={missing === id}
                isSettled
                onDone={isAnswered(question, given) || !question.required ? () => fold(id) : undefined}
              />
            ) : (
              id === EXTRAS && (
                <IntakeOptions
                  features={features}
                  widgets={widgets}
                  given={given}
                  onAnswer={onAnswer}
                  isSettled
                />
              )
            )}
          </li>
        );
      })}
    </ul>
  );
}

/** Whoever asks in their own language knows in which one they get it. */
function otherLanguage({ promptLanguage = '' }: Intake, locale: string): string | undefined {
  const isOwn = promptLanguage.split('-', 1)[0] === locale.split('-', 1)[0];
  return (!isOwn && languageName(promptLanguage, locale)) || undefined;
}
