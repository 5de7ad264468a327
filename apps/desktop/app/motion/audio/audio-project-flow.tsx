// The way to something that is read aloud: a wish or the person's own words, the script with its voices, the recording.
import { type ReactNode, useEffect, useId } from 'react';
import { askBeforeLosing } from '../../core/form/ask-before-leaving.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import {
  type AudioRun,
  changeAudio,
  holdsScript,
  recordScript,
  returnToScript,
  stopAudio,
  writeScript,
} from './audio-run.ts';
import { AudioPlanSheet } from './plan-sheet.tsx';
import { AudioResultCard } from './result-card.tsx';
import './audio.css';

/**
 * The run comes from outside and is only read here. Changes go through the functions of
 * `audio-run.ts`, so the owner has to pass the new run in for them to be seen.
 */
export interface AudioProjectFlowProps {
  run: AudioRun;
  /** Shows the file where it lies. */
  onShow(path: string): void;
  /** Puts the file into a page. */
  onInsert?(path: string): void;
  /** Vyr can write a script here. */
  canWrite: boolean;
}

/**
 * The phase chooses the view: "asking" shows the wish, "done" the finished recording, and every
 * other phase the script sheet. A "done" without a result shows none of the three. A problem
 * stands above whichever view is there.
 */
export function AudioProjectFlow({ run, onShow, onInsert, canWrite }: AudioProjectFlowProps): ReactNode {
  const { t } = useTranslation();
  const { phase, result, problem } = run;
  // `holdsScript` is handed over uncalled, so that it can be asked at the time of leaving rather
  // than when this mounts. The effect returns what `askBeforeLosing` returns, which React then
  // calls as the cleanup on unmount.
  useEffect(() => askBeforeLosing(holdsScript), []);
  // `recordingAt` is the key of the result card, so a new recording mounts a fresh card instead of
  // keeping the state of the old one. The button for a page appears only when the owner gave an
  // `onInsert`.
  return (
    <div className="au-flow">
      {problem && (
        <p className="au-problem" role="alert">
          {t(`audioPlan.problem.${problem}`)}
        </p>
      )}
      {phase === 'asking' && <Wish run={run} canWrite={canWrite} />}
      {phase === 'done' && result && (
        <>
          <AudioResultCard key={run.recordingAt} result={result} revision={run.recordingAt ?? 0} />
          <div className="au-bar">
            <Button look="plain" testId="audio-change" onClick={() => changeAudio({ phase: 'plan' })}>
              {t('audioPlan.change')}
            </Button>
            {onInsert && (
              <Button look="outline" testId="audio-insert" onClick={() => onInsert(result.key)}>
                {t('motionInsert.intoPage')}
              </Button>
            )}
            <Button look="primary" testId="audio-show" onClick={() => onShow(result.key)}>
              {t('audioPlan.show')}
            </Button>
          </div>
        </>
      )}
      {phase !== 'asking' && phase !== 'done' && (
        <AudioPlanSheet
          run={run}
          t={t}
          onEdit={(project) => changeAudio({ project })}
          onMake={() => void recordScript()}
          onStop={stopAudio}
        />
      )}
    </div>
  );
}

/**
 * The form for the first step. The typed text lives in the run and not in local state, so it
 * outlasts this form.
 */
function Wish({ run, canWrite }: { run: AudioRun; canWrite: boolean }): ReactNode {
  const { t } = useTranslation();
  const field = useId();
  // Where no script can be written for people, their own words are the only way, whatever the run
  // says. Label, example, button and height of the field all follow from this.
  const isOwn = run.isOwnScript || !canWrite;
  const way = isOwn ? 'own' : 'vyr';
  return (
    <form
      className="au-wish"
      onSubmit={(event) => {
        // Without this, the browser would send the form itself and load the page anew.
        event.preventDefault();
        // `writeScript` takes no arguments, so the run has to know the way before it starts. The
        // two differ when `canWrite` is false and the run still says that the script is not the
        // person's own.
        if (isOwn && !run.isOwnScript) changeAudio({ isOwnScript: true });
        void writeScript();
      }}
    >
      {canWrite && (
        <Segments
          name={t('audioPlan.ways')}
          options={[
            { id: 'vyr', label: t('audioPlan.way.vyr') },
            { id: 'own', label: t('audioPlan.way.own') },
          ]}
          chosen={way}
          onChoose={(id) => changeAudio({ isOwnScript: id === 'own', problem: null })}
        />
      )}
      <label htmlFor={field}>{t(`audioPlan.ask.${way}`)}</label>
      <textarea
        id={field}
        className="ds-field"
        data-autofocus=""
        dir="auto"
        rows={isOwn ? 9 : 4}
        value={run.request}
        placeholder={t(`audioPlan.example.${way}`)}
        onChange={({ target }) => changeAudio({ request: target.value, problem: null })}
        onKeyDown={(event) => {
          // Enter alone stays a line break. `requestSubmit` fires the submit event and so reaches
          // the handler above, which `submit` would bypass.
          if (event.key === 'Enter' && (event.ctrlKey || event.metaKey))
            event.currentTarget.form?.requestSubmit();
        }}
      />
      <div className="au-bar">
        {(run.project || run.before) && (
          <Button look="plain" testId="audio-to-script" onClick={returnToScript}>
            {t('audioPlan.toScript')}
          </Button>
        )}
        <Button look="primary" type="submit" disabled={!run.request.trim()} testId="audio-write">
          {t(`audioPlan.go.${way}`)}
        </Button>
      </div>
    </form>
  );
}
