// What this computer has learned of the person's choices: how well it does, from what it learned last, and how to put it right.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { Section } from '../../../core/kit/rows/rows.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { formatDate, formatDateTime } from '../../../core/words/dates.ts';
import { SureRow } from '../../settings/account/sure-row.tsx';
import type { BuildStep, StepContext } from '../../settings/stack/step-context.ts';
import { SettingRow } from '../../settings/you/setting-row.tsx';
import { learnBridge } from '../learn-bridge.ts';
import './learning-sheet.css';
import { LearnedTiles } from './learned-tiles.tsx';
import { scopeName } from './scope-name.ts';
import { forgetLearned, type Learned, mustLearn, useLearned } from './use-learned.ts';

export const learningStep: BuildStep = (ctx) => ({
  title: ctx.t('teammate.learn.title'),
  youStep: true,
  body: <LearningSheet ctx={ctx} />,
});

/**
 * Keeps no copy of its own of what was learned. The parts below change it through the bridge and
 * announce that with learnChanged; useLearned hears it and reads again, and the sheet is drawn
 * from the new answer.
 */
function LearningSheet({ ctx }: { ctx: StepContext }): ReactNode {
  const { t } = ctx;
  const { answer, failure, again } = useLearned(t);
  const { answers, searches } = answer ?? {};
  // A missing summary counts the same as one full of zeros. Paused learning alone is enough to
  // fill the sheet, because it must remain possible to take it up again. Below, `answer` is tested
  // as well, so that nothing is said to be learned only once a read has succeeded.
  const isEmpty = !answers?.reviews && !answers?.paused.length && !searches?.labelled && !searches?.remembered;
  return (
    <div className="tl-sheet">
      <p>{t('teammate.learn.lede')}</p>
      <Unread failure={failure} again={again} />
      {answer && isEmpty && <p data-testid="learn-nothing">{t('teammate.learn.nothing')}</p>}
      {answer && !isEmpty && (
        <>
          <LearnedTiles t={t} {...answer} />
          <Paused ctx={ctx} learned={answer} />
          <Choices ctx={ctx} learned={answer} />
          <Forget ctx={ctx} />
        </>
      )}
    </div>
  );
}

interface PartProps {
  ctx: StepContext;
  learned: Learned;
}

function Paused({ ctx, learned: { answers } }: PartProps): ReactNode {
  const { t } = ctx;
  // One action serves all rows and is told the scope when it runs. mustLearn turns a refusal or a
  // missing bridge into a failure, and announces the change after a yes.
  const resume = useAction(
    'learn',
    (scope: string) => mustLearn(learnBridge()?.resume(scope)),
    t('teammate.settings.saveFailed'),
    { inNotice: true },
  );
  // Stands after useAction, since React needs the same hooks in the same order at each drawing,
  // with or without rows.
  if (!answers?.paused.length) return null;
  return (
    <Section title={t('teammate.learn.paused')} testId="learn-paused">
      {answers.paused.map(({ scope, since }) => (
        <SettingRow
          key={scope}
          title={<bdi>{scopeName(scope, ctx)}</bdi>}
          sub={t('teammate.learn.pausedSince', { date: (locale: string) => formatDate(since, locale) })}
          control={
            <Button
              look="outline"
              testId="learn-resume"
              onClick={({ currentTarget }) => goOnAfter(currentTarget, resume.run(scope))}
            >
              {t('teammate.learn.resume')}
            </Button>
          }
        />
      ))}
    </Section>
  );
}

function Choices({ ctx, learned: { answers } }: PartProps): ReactNode {
  const { t } = ctx;
  // The choice is named to the computer by its targetId alone. What follows for the scope, a pause
  // for instance, is seen when the summary is read again.
  const wrong = useAction(
    'learn',
    (targetId: string) => mustLearn(learnBridge()?.wrong(targetId)),
    t('teammate.settings.saveFailed'),
    { inNotice: true },
  );
  if (!answers?.choices.length) return null;
  return (
    <Section title={t('teammate.learn.choices')} testId="learn-choices">
      {answers.choices.map(({ targetId, name, scope, at }) => (
        <SettingRow
          key={targetId}
          title={<bdi>{name}</bdi>}
          sub={t('teammate.learn.choiceFor', {
            name: scopeName(scope, ctx),
            // The date is given as a function of the locale, so it is formatted for the language
            // of the words around it.
            date: (locale: string) => formatDateTime(at, locale),
          })}
          control={
            <Button
              testId="learn-wrong"
              aria-label={t('teammate.learn.wrongOf', { file: name })}
              onClick={({ currentTarget }) => goOnAfter(currentTarget, wrong.run(targetId))}
            >
              {t('teammate.learn.wrong')}
            </Button>
          }
        />
      ))}
    </Section>
  );
}

/** The button goes with its row: whoever has pressed it by key goes on from there. */
async function goOnAfter(button: HTMLButtonElement, done: Promise<boolean>): Promise<void> {
  // The next button is found before the wait, because afterwards the row may be gone and the
  // pressed button would no longer be in the list. Outside the sheet the list is empty, and after
  // the last button there is no next: both leave `next` undefined, and nothing is focused.
  const all = [...(button.closest('.tl-sheet')?.querySelectorAll('button') ?? [])];
  const next = all[all.indexOf(button) + 1];
  // After a failure the row is still there, and the focus stays as it is.
  if (!(await done)) return;
  const { activeElement: now, body } = document;
  // When a focused button is removed, the browser falls back to the body. If the focus is anywhere
  // else, the person has moved on meanwhile and isn't pulled back. Of two choices, putting the
  // first right leads to the button of the second.
  if (now === button || now === body) next?.focus();
}

/**
 * Asks before it forgets: the first press only swaps the row for the question, and `onEnd` brings
 * the row back.
 */
function Forget({ ctx }: { ctx: StepContext }): ReactNode {
  const { t } = ctx;
  const [isAsked, setAsked] = useState(false);
  // Answers and searches are forgotten by two separate calls, and this fails unless both say true.
  // The change is announced even then, so the sheet shows what is left after half a success.
  const forget = useAction('learn', forgetLearned, t('teammate.settings.saveFailed'));
  return (
    <Section>
      {isAsked ? (
        <SureRow
          ctx={ctx}
          title={t('teammate.learn.forgetSure')}
          sub={t('teammate.learn.forgetLine')}
          go={t('teammate.learn.forgetGo')}
          action={forget}
          onEnd={() => setAsked(false)}
        />
      ) : (
        <SettingRow
          title={t('teammate.learn.forget')}
          sub={t('teammate.learn.forgetLine')}
          control={
            <Button look="outline" testId="learn-forget" onClick={() => setAsked(true)}>
              {t('teammate.learn.forgetGo')}
            </Button>
          }
        />
      )}
    </Section>
  );
}
