// A script while it is written, changed and recorded, with a bar that says how long it has taken and how long it will be.
import { Mic, Square } from 'lucide-react';
import type { ReactNode } from 'react';
import { clockOf } from '#shared/motion/audio/audio-figure.ts';
import type { AudioProject } from '#shared/motion/audio/audio-project.ts';
import { estimateSeconds } from '#shared/motion/audio/estimate.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { type AudioRun, canRecord, turnsToRecord } from './audio-run.ts';
import { ScriptBoard } from './script-board.tsx';
import { useElapsed } from './use-elapsed.ts';
import { Wave } from './wave.tsx';

export interface AudioPlanSheetProps {
  run: AudioRun;
  t: Translate;
  onEdit(project: AudioProject): void;
  onMake(): void;
  onStop(): void;
}

/**
 * These bars fill the board's place until there is a script. Each width is also the React key of
 * its bar, so no two may be equal.
 */
const LINES = ['92%', '78%', '86%', '54%'];

/**
 * Until there is a project the sheet shows placeholder bars, then the board, which can be edited
 * in the plan phase alone. The same button calls onStop in each phase, labelled as back in the
 * plan and as stop otherwise, so the caller has to tell these cases apart by the phase.
 */
export function AudioPlanSheet({ run, t, onEdit, onMake, onStop }: AudioPlanSheetProps): ReactNode {
  const { phase, project, said } = run;
  const isPlan = phase === 'plan';
  const isRecording = phase === 'recording';
  // A recording counts from its own start: begun 90 seconds after the script, it shows 10 at
  // second 100, not 100. In the plan the clock stands still and is hidden.
  const elapsed = useElapsed(isRecording ? run.recordingAt : run.startedAt, !isPlan);
  const seconds = project && phase !== 'writing' ? estimateSeconds(project.turns, project.lang) : null;
  // No numbers come before the first turn is reported, nor at all from a recording by the service,
  // so a line without them is needed.
  const saying = said
    ? t('audioPlan.recordingLine', { done: said.done, all: said.all })
    : t('audioPlan.recording');
  return (
    <div className="au-sheet">
      {phase === 'writing' || !project ? (
        <div className="au-coming" aria-busy="true">
          {LINES.map((width) => (
            <span key={width} style={{ width }} />
          ))}
        </div>
      ) : (
        <ScriptBoard t={t} project={project} canEdit={isPlan} changed={turnsToRecord(run)} onEdit={onEdit} />
      )}
      <div className="au-bar">
        {isRecording && <Wave seed={project?.title ?? ''} isMoving />}
        <p className="au-told" role="status">
          {isRecording ? saying : phase === 'writing' ? t('audioPlan.writing') : null}
          {isPlan && seconds !== null && t('audioPlan.length', { time: clockOf(seconds) })}
        </p>
        {!isPlan && <span className="au-clock">{clockOf(elapsed)}</span>}
        <Button look="plain" testId="audio-stop" onClick={onStop}>
          {!isPlan && <Square size={14} aria-hidden="true" />}
          {t(isPlan ? 'audioPlan.back' : 'audioPlan.stop')}
        </Button>
        {!isRecording && (
          <Button look="primary" testId="audio-make" disabled={!isPlan || !canRecord(run)} onClick={onMake}>
            <Mic size={16} aria-hidden="true" />
            {t('audioPlan.make')}
          </Button>
        )}
      </div>
    </div>
  );
}
