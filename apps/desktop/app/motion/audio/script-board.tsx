// A script with its speakers: who has which voice, who says what, and where it is silent.
import { Plus, X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { type AudioProject, type AudioTurn, NARRATOR } from '#shared/motion/audio/audio-project.ts';
import {
  addLineAfter,
  castOf,
  changeTurn,
  changeVoice,
  removeTurn,
  speakersOf,
} from '#shared/motion/audio/edit-project.ts';
import { AUDIO_SPEAKER_VOICES, type SpeakerVoice } from '#shared/page/making/cast-roles.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { TurnText } from './turn-text.tsx';

export interface ScriptBoardProps {
  t: Translate;
  project: AudioProject;
  /**
   * Turned off while the script is recorded, so that the turns on screen stay those being spoken.
   */
  canEdit: boolean;
  /** By turn: its words are others than those that were recorded. */
  changed: readonly boolean[];
  /**
   * Gets a whole new project for each change, down to a single keystroke; the board keeps no copy,
   * so the caller must hand the new one back as `project`.
   */
  onEdit(project: AudioProject): void;
}

/**
 * Each field shows what is in `project` and answers a change with an edited project through
 * `onEdit`. Turns are known by their index alone, as React key, as place in `changed` and as
 * target of an edit, so all three must follow the same order.
 */
export function ScriptBoard({ t, project, canEdit, changed, onEdit }: ScriptBoardProps): ReactNode {
  // Index of the line added last, whose field takes the focus; -1 when there is none.
  const [added, setAdded] = useState(-1);
  // Taken from the turns, not from the cast: a member of the cast who has no line left gets no
  // voice menu. Names are compared there without regard to case.
  const speakers = speakersOf(project.turns);
  // For display only. The option values and the edits keep the NARRATOR constant, so a translated
  // name never gets into the script.
  const nameOf = (name: string) => (name === NARRATOR ? t('audioPlan.narrator') : name);
  // Adding after index 2 puts the line at 3 and marks 3 as new. An empty script has no line to add
  // after, so its button passes -1, which gives 0.
  const add = (index: number) => {
    onEdit(addLineAfter(project, index));
    setAdded(index + 1);
  };
  return (
    <div className="au-board">
      <input
        className="au-title"
        dir="auto"
        aria-label={t('audioPlan.name')}
        placeholder={t('audioPlan.name')}
        value={project.title}
        disabled={!canEdit}
        onChange={({ target }) => onEdit({ ...project, title: target.value })}
      />
      <div className="au-cast">
        {castOf(project)
          .filter(({ name }) => speakers.some((one) => one.toLowerCase() === name.toLowerCase()))
          .map(({ name, voice }) => (
            <label key={name} className="au-member">
              <bdi>{nameOf(name)}</bdi>
              <select
                value={voice}
                disabled={!canEdit}
                aria-label={t('audioPlan.voiceOf', { name: nameOf(name) })}
                onChange={({ target }) => onEdit(changeVoice(project, name, target.value as SpeakerVoice))}
              >
                {AUDIO_SPEAKER_VOICES.map((one) => (
                  <option key={one} value={one}>
                    {t(`audioPlan.voice.${one}`)}
                  </option>
                ))}
              </select>
            </label>
          ))}
      </div>
      <ol className="au-turns">
        {project.turns.map((turn, index) => (
          <li key={index} className="au-turn" data-pause={'pause' in turn || undefined}>
            <Turn
              t={t}
              turn={turn}
              speakers={speakers}
              nameOf={nameOf}
              canEdit={canEdit}
              isNew={added === index}
              isChanged={changed[index] ?? false}
              onChange={(next) => onEdit(changeTurn(project, index, next))}
            />
            {canEdit && (
              <span className="au-tools">
                <IconButton label={t('audioPlan.addLine')} onClick={() => add(index)}>
                  <Plus size={16} />
                </IconButton>
                <IconButton
                  label={t('audioPlan.removeLine')}
                  onClick={() => {
                    // Keys are indexes, so after a removal the next line slides into the same
                    // field. If the mark stayed at 3, that field would count as new already, and a
                    // line added there later would not get the focus, which is only taken when
                    // `isNew` turns true.
                    setAdded(-1);
                    onEdit(removeTurn(project, index));
                  }}
                >
                  <X size={16} />
                </IconButton>
              </span>
            )}
          </li>
        ))}
      </ol>
      {canEdit && project.turns.length === 0 && (
        <button type="button" className="au-first" onClick={() => add(-1)}>
          <Plus size={16} aria-hidden="true" />
          {t('audioPlan.addLine')}
        </button>
      )}
    </div>
  );
}

interface TurnProps {
  t: Translate;
  turn: AudioTurn;
  speakers: readonly string[];
  nameOf(name: string): string;
  canEdit: boolean;
  isNew: boolean;
  isChanged: boolean;
  onChange(turn: AudioTurn): void;
}

/**
 * One turn, either a silence or spoken words. A change passes on a copy of the turn with one
 * property replaced, so the others are kept.
 */
function Turn({ t, turn, speakers, nameOf, canEdit, isNew, isChanged, onChange }: TurnProps): ReactNode {
  // A silence has neither speaker nor text. Leaving here also lets TypeScript treat the turn as a
  // spoken one below.
  if ('pause' in turn) return <span className="au-pause">{t('audioPlan.pause', { seconds: turn.pause })}</span>;
  // A turn without a speaker belongs to the narrator; choosing the narrator in the menu writes
  // null again, so both directions agree.
  const speaker = turn.speaker ?? NARRATOR;
  // The menu needs a value that equals one of its options exactly. With the speakers Anna and Ben,
  // a turn by "anna" selects "Anna"; a name that is not among them stays as written.
  const known = speakers.find((name) => name.toLowerCase() === speaker.toLowerCase()) ?? speaker;
  return (
    <>
      {speakers.length > 1 && (
        <select
          className="au-speaker"
          value={known}
          disabled={!canEdit}
          aria-label={t('audioPlan.speaker')}
          onChange={({ target }) =>
            onChange({ ...turn, speaker: target.value === NARRATOR ? null : target.value })
          }
        >
          {speakers.map((name) => (
            <option key={name} value={name}>
              {nameOf(name)}
            </option>
          ))}
        </select>
      )}
      <TurnText
        value={turn.text}
        disabled={!canEdit}
        isNew={isNew}
        label={t('audioPlan.lineOf', { name: nameOf(known) })}
        onChange={(text) => onChange({ ...turn, text })}
      />
      {isChanged && <span className="au-changed" title={t('audioPlan.changed')} />}
    </>
  );
}
