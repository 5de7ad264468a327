// A quiz is made; somebody answers it in the preview, and the answer shows up among the responses.
import { type ReactNode, useMemo } from 'react';
import { formatNumber } from '../../../core/words/figures.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { frameWord } from '../../scenes/frame-words.ts';
import { graphemes } from '../../scenes/typing.ts';
import { Bar } from './bar.tsx';
import { Frame } from './frame.tsx';
import { Check } from './icons.tsx';
import { IntroPage } from './intro-page.tsx';
import { TouchKeys } from './keyboard.tsx';
import { MakeSlot } from './make-slot.tsx';
import { introSceneLoop } from './scene-loop.ts';
import { useMake } from './use-make.ts';
import { type Aim, type IntroSceneProps, type Stage, useStage } from './use-stage.tsx';
import { parts } from './words.ts';

const AIMS: readonly Aim[] = [
  ['aim-edit', 'edit'],
  ['aim', 'slot'],
  ['aim-at', 'at'],
  ['aim-row', 'row'],
  ['aim-make', 'go'],
  ['aim-preview', 'preview'],
  ['aim-pick', 'answer'],
  ['aim-send', 'send'],
  ['aim-view', 'view'],
];

export function ResponsesScene(props: IntroSceneProps): ReactNode {
  const { kind, input, form } = props;
  const { t, locale } = useTranslation();
  const loop = useMemo(() => introSceneLoop(t, locale, 'responses', kind, input), [t, locale, kind, input]);
  const stage = useStage('responses', loop, props, AIMS);
  const { phase, has, at, scrolled } = stage;
  const quiz = useMake('quiz', loop, stage, input);
  return (
    <Frame
      {...stage.frame}
      chrome={
        <Bar
          t={t}
          kind={kind}
          form={form}
          isPreview={has('preview')}
          previewRef={at.preview}
          isPressed={phase === 'press-preview'}
        />
      }
      hud={
        input === 'touch' && (
          <TouchKeys
            editRef={at.edit}
            atRef={at.at}
            isEditing={has('editing')}
            isOpen={has('keyboard') && !has('card')}
            isAtPressed={phase === 'press-at'}
          />
        )
      }
    >
      <IntroPage t={t} kind={kind} slide={3} homeRef={at.home} pageRef={at.page} scrolled={scrolled}>
        <p>{t('editorIntro.scene.lesson.intro')}</p>
        <MakeSlot
          {...quiz}
          t={t}
          above={input === 'touch'}
          slotRef={at.slot}
          menuRef={at.ask}
          rowRef={at.row}
          goRef={at.go}
          built={<Quiz stage={stage} />}
        />
        <div ref={at.view} className="ei-count" data-on={has('count') || undefined}>
          {t('liveAnswers.answered_one', { count: formatNumber(1, locale) })}
        </div>
        {has('console') && <Console stage={stage} />}
      </IntroPage>
    </Frame>
  );
}

function Quiz({ stage: { phase, has, at } }: { stage: Stage }): ReactNode {
  const { t } = useTranslation();
  const [question, ...answers] = parts(t, 'editorIntro.scene.lesson.quiz', 4);
  return (
    <div ref={at.quiz} className="ei-quiz">
      <b>{question}</b>
      {answers.map((answer, place) => (
        <div
          key={answer}
          ref={place === 0 ? at.answer : undefined}
          data-picked={(place === 0 && has('picked')) || undefined}
        >
          <i />
          {answer}
        </div>
      ))}
      {has('sent') ? (
        <small>
          <Check on />
          {frameWord(t, 'reactiveForm.submitted')}
        </small>
      ) : (
        <span ref={at.send} className="ei-go" data-pressed={phase === 'press-send' || undefined}>
          {frameWord(t, 'reactiveForm.submit')}
        </span>
      )}
    </div>
  );
}

/** Where the answers to a page are read. */
function Console({ stage: { has, at } }: { stage: Stage }): ReactNode {
  const { t } = useTranslation();
  const [question, ...answers] = parts(t, 'editorIntro.scene.lesson.quiz', 4);
  const person = t('editorIntro.scene.lesson.person');
  return (
    <div ref={at.console} className="ei-console">
      <b>{t('drive.responses')}</b>
      <p>{question}</p>
      {answers.map((answer, place) => (
        <div key={answer} className="ei-answer" data-on={(place === 0 && has('bars')) || undefined}>
          {answer}
          <i />
        </div>
      ))}
      <div className="ei-person" data-on={has('row') || undefined}>
        <i>{graphemes(person)[0]}</i>
        <b>{person}</b>
        {answers[0]}
        <Check on={has('row')} />
      </div>
    </div>
  );
}
