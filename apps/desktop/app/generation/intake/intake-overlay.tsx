// The questions before a build. They come up as the service finds them; the person answers with chips and a few words, looks at
// the answers once more, and lets it be built. Whatever goes wrong with the questions, it can be built without them.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import type { Intake, IntakeAnswers } from '#shared/service/intake.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { holdQuietModal } from '../../core/kit/dialogs/quiet-modal.ts';
import { AiMark } from '../../core/kit/marks/ai-mark.tsx';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { GenStreamDock } from '../../create/composer/gen-stream-dock.tsx';
import { typedField } from '../../create/run-log/run-log.ts';
import { firstUnansweredRequired, isAnswered, NO_ANSWERS } from './chips.ts';
import { IntakeConfirm } from './confirm.tsx';
import { defaultAnswers, enrichedPrompt } from './directives.ts';
import { deriveFolderName } from './folder-name.ts';
import './intake.css';
import { localizeKindQuestions } from './kind-answers.ts';
import { IntakeOptions } from './options.tsx';
import { IntakeQuestionBlock } from './question.tsx';
import { revealAt } from './reveal.ts';
import { forgetTyped, keepTyped, typedBefore } from './typed-answers.ts';
import { useIntake } from './use-intake.ts';
import { IntakeWaiting } from './waiting.tsx';

export interface IntakeResult {
  /** The request with all answers. */
  aiPrompt: string;
  /** For a new project's folder; empty when nobody has named it. */
  folderName: string;
  /** They have seen that name, and could write another. */
  isNamed?: boolean;
  /** Null when it is built without questions. */
  intake: Intake | null;
  answers: IntakeAnswers;
}

export interface IntakeOverlayProps {
  /** In the person's words. */
  prompt: string;
  ask(signal: AbortSignal): Promise<Response>;
  /** Comes up only if something is asked. */
  isQuiet?: boolean;
  /** False: nobody looks at the answers once more. */
  confirms?: boolean;
  /** Nothing is asked that has a sensible answer already. */
  skips?: boolean;
  /** It stands inside the generation stream, and its buttons in the stream's dock. */
  embedded?: boolean;
  /** False: it changes what is there, and has a name already. */
  makesNew?: boolean;
  /** Asked when the person lets it be built. False: it can't begin now, and they know why. Their answers stay. */
  mayBuild?(): boolean;
  onBuild(result: IntakeResult): void;
  onCancel(): void;
}

const REVEAL_MS = 38;
const LONGEST_NAME = 120;

export function IntakeOverlay(props: IntakeOverlayProps): ReactNode {
  const { t } = useTranslation();
  const { soFar, intake: asked, hasFailed, again } = useIntake(props.ask);
  const intake = useMemo(
    () => asked && { ...asked, questions: localizeKindQuestions(asked.questions, t) },
    [asked, t],
  );
  const questions = useMemo(
    () => intake?.questions ?? localizeKindQuestions(soFar.questions, t),
    [intake, soFar.questions, t],
  );
  const [given, setGiven] = useState(() => typedBefore(props.prompt));
  const [missing, setMissing] = useState<string | null>(null);
  const [isConfirming, setConfirming] = useState(false);
  /** Null until the person names it. */
  const [name, setName] = useState<string | null>(null);
  const features = intake?.features ?? soFar.features;
  const widgets = intake?.widgets ?? [];
  const hasNothingToAsk = intake !== null && questions.length + features.length + widgets.length === 0;
  const { visibleQuestions, words, chips, done } = useReveal(questions);
  const isSettled = intake !== null && done;
  /** There is nothing to look at once more. */
  const isOneAnswer = props.confirms === false || questions.length + features.length + widgets.length === 1;

  const proposed = props.skips && intake ? defaultAnswers(intake, NO_ANSWERS) : null;
  const isAllProposed = proposed !== null && firstUnansweredRequired(questions, proposed) === null;

  const build = (): void => {
    const answers = isAllProposed ? proposed : given;
    forgetTyped(props.prompt);
    props.onBuild({
      aiPrompt: intake ? enrichedPrompt(props.prompt, intake, answers) : props.prompt,
      folderName: name?.trim() || deriveFolderName(intake, answers),
      ...(isConfirming && props.makesNew !== false && { isNamed: true }),
      intake,
      answers,
    });
  };
  const buildNow = (): void => {
    if (props.mayBuild?.() !== false) build();
  };
  const next = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // Whoever has only waited goes on with a key.
    if (isSettled && document.activeElement?.matches('.iq')) next.current?.focus();
  }, [isSettled]);
  const latest = useRef(build);
  latest.current = build;
  // What comes up only to ask something doesn't come up to say that it can't.
  const needsNoAnswer = hasNothingToAsk || isAllProposed || (props.isQuiet === true && hasFailed);
  useEffect(() => {
    if (needsNoAnswer) latest.current();
  }, [needsNoAnswer]);
  useEffect(() => {
    if (intake) setGiven((now) => defaultAnswers(intake, now));
  }, [intake]);

  const answer = (next: IntakeAnswers): void => {
    setGiven(next);
    keepTyped(props.prompt, next);
    const flagged = questions.find(({ id }) => id === missing);
    if (flagged && isAnswered(flagged, next)) setMissing(null);
  };
  const goOn = (): void => {
    const lacking = firstUnansweredRequired(questions, given);
    setMissing(lacking);
    if (lacking) {
      const question = document.querySelector(`[data-testid="intake-${CSS.escape(lacking)}"]`);
      question?.scrollIntoView({ block: 'center' });
      question?.querySelector<HTMLElement>('input, button')?.focus({ preventScroll: true });
    } else if (isConfirming || isOneAnswer) buildNow();
    else setConfirming(true);
  };

  if (needsNoAnswer || (props.isQuiet && questions.length === 0)) return null;
  const isWaiting = !hasFailed && questions.length === 0;
  const makesNew = props.makesNew !== false;
  const confirmTitle = t(makesNew ? 'intake.confirm.title' : 'intake.change.title');
  return (
    <IntakeFrame embedded={props.embedded} onCancel={props.onCancel}>
      <div className="iq-column">
        <div className="iq-head">
          <AiMark size={28} tone="brand" state={intake || hasFailed ? 'idle' : 'working'} />
          <h1>{hasFailed ? t('intake.failed') : isConfirming ? confirmTitle : t('intake.title')}</h1>
          <p dir="auto">{props.prompt}</p>
        </div>
        {isWaiting && <IntakeWaiting />}
        {hasFailed && <p>{t('intake.failedHint')}</p>}
        {isConfirming && intake ? (
          <>
            <IntakeConfirm intake={intake} given={given} missing={missing} onAnswer={answer} />
            {makesNew && <NameField value={name ?? deriveFolderName(intake, given)} onChange={setName} />}
          </>
        ) : (
          <>
            {questions.slice(0, visibleQuestions).map((question, at) => (
              <IntakeQuestionBlock
                key={question.id}
                question={question}
                given={given}
                isSettled={isSettled}
                outputKind={intake?.outputKind}
                shown={{ words: words[at]!, chips: chips[at]! }}
                isMissing={missing === question.id}
                onAnswer={answer}
              />
            ))}
            {done && questions.length > 0 && (
              <IntakeOptions
                features={features}
                widgets={widgets}
                given={given}
                isSettled={isSettled}
                onAnswer={answer}
              />
            )}
          </>
        )}
      </div>
      <IntakeFooter embedded={props.embedded}>
        {hasFailed ? (
          <>
            <Button onClick={again}>{t('common.retry')}</Button>
            <Button look="primary" onClick={buildNow}>
              {t(makesNew ? 'intake.without' : 'intake.change.without')}
            </Button>
          </>
        ) : (
          <>
            {isConfirming ? (
              <Button onClick={() => setConfirming(false)}>{t('intake.confirm.back')}</Button>
            ) : (
              <Button onClick={props.onCancel}>{t('common.cancel')}</Button>
            )}
            <Button ref={next} look="primary" disabled={!isSettled} onClick={goOn}>
              {isConfirming || (isOneAnswer && isSettled)
                ? t(makesNew ? 'intake.build' : 'intake.change')
                : t('common.continue')}
            </Button>
          </>
        )}
      </IntakeFooter>
    </IntakeFrame>
  );
}

function NameField({ value, onChange }: { value: string; onChange(name: string): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <label className="iq-name">
      {t('intake.confirm.name')}
      <input
        className="ds-field"
        dir="auto"
        maxLength={LONGEST_NAME}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        {...typedField('file_name_typed')}
      />
    </label>
  );
}

export function IntakeFooter(props: { embedded?: boolean; children: ReactNode }): ReactNode {
  return props.embedded ? (
    <GenStreamDock narrow>{props.children}</GenStreamDock>
  ) : (
    <div className="iq-foot" data-toast-avoid="">
      <div>{props.children}</div>
    </div>
  );
}

function IntakeFrame(props: { embedded?: boolean; onCancel(): void; children: ReactNode }): ReactNode {
  const { t } = useTranslation();
  const frame = useRef<HTMLDivElement>(null);
  const cancel = useRef(props.onCancel);
  cancel.current = props.onCancel;
  useDialogA11y(frame, {
    enabled: !props.embedded,
    initialFocusRef: frame,
    onClose: () => cancel.current(),
  });
  useEffect(() => (props.embedded ? undefined : holdQuietModal()), [props.embedded]);
  if (props.embedded) return <div className="iq-in-stream">{props.children}</div>;
  return (
    <div
      ref={frame}
      className="iq"
      role="dialog"
      aria-modal="true"
      aria-label={t('intake.title')}
      tabIndex={-1}
      data-testid="create-intake"
    >
      <IconButton className="iq-close" label={t('common.close')} onClick={props.onCancel}>
        <X size={20} />
      </IconButton>
      {props.children}
    </div>
  );
}

/** Goes on from where it was when more is asked. */
function useReveal(questions: readonly { label: string; options: readonly unknown[] }[]) {
  const [step, setStep] = useState(0);
  const shown = useMemo(
    () =>
      revealAt(
        questions.map(({ label, options }) => ({ label, options: options.length })),
        prefersReducedMotion() ? Number.POSITIVE_INFINITY : step,
      ),
    [questions, step],
  );
  const { done } = shown;
  useEffect(() => {
    if (done) return;
    const timer = setInterval(() => setStep((now) => now + 1), REVEAL_MS);
    return () => clearInterval(timer);
  }, [done]);
  return shown;
}
