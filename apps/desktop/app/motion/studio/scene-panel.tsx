// What can be changed of the chosen scene: its words, how long it stays, its picture, and its place.
import type { ReactNode } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { type FieldRole, fieldRole, type StudioField } from './fields.ts';
import { RedrawBlock } from './making-blocks.tsx';
import { HoldSlider, ICONS, WordField } from './pieces.tsx';
import type { StudioModel, StudioScene } from './read-studio.ts';
import { redrawRoot } from './redraw.ts';
import type { ExplainerStudioState } from './use-explainer-studio.ts';
import type { StudioTranslate } from './words.ts';

/** A text that was clicked on the stage, or a word of it. */
export interface PickedText {
  path: string;
  at?: number;
}

export interface ScenePanelProps {
  t: StudioTranslate;
  studio: ExplainerStudioState;
  model: StudioModel;
  scene: StudioScene;
  /** How long it stays, when it has no length of its own. */
  usualHold: number;
  picked: PickedText | null;
  /** Pictures can be drawn anew here. */
  canMake: boolean;
  onUnpick(): void;
  onHold(seconds: number): void;
  onMoveBy(step: 1 | -1): void;
  onRemove(): void;
}

export function ScenePanel(props: ScenePanelProps): ReactNode {
  const { t, studio, model, scene, usualHold, canMake, onHold, onMoveBy, onRemove } = props;
  const at = model.scenes.indexOf(scene);
  const count = model.scenes.length;
  const root = canMake ? redrawRoot(model, scene.id) : null;
  const { narration } = scene;
  return (
    <>
      <header className="vs-scene-head">
        <h2>{t('motion.studio.sceneOf', { number: at + 1, count })}</h2>
        <IconButton label={t('motion.studio.earlier')} disabled={at === 0} onClick={() => onMoveBy(-1)}>
          {ICONS.earlier}
        </IconButton>
        <IconButton label={t('motion.studio.later')} disabled={at === count - 1} onClick={() => onMoveBy(1)}>
          {ICONS.later}
        </IconButton>
        <IconButton label={t('motion.studio.copy')} onClick={() => void studio.copyScene(scene.id)}>
          {ICONS.copy}
        </IconButton>
        <IconButton label={t('motion.studio.remove')} disabled={count === 1} onClick={onRemove}>
          {ICONS.remove}
        </IconButton>
      </header>
      {narration && (
        <Words
          {...props}
          field={narration}
          label={t('motion.studio.field.narration')}
          guide="video-words"
          multiline
        />
      )}
      {narration && scene.clip?.isCurrent === false && model.narration && (
        <p className="vs-note">{t('motion.studio.unspoken')}</p>
      )}
      {labelled(scene.fields, t).map(({ field, label }) => (
        <Words key={field.path} {...props} field={field} label={label} />
      ))}
      <HoldSlider
        label={t('motion.studio.hold')}
        value={scene.hold ?? usualHold}
        shown={(seconds) => t('motion.studio.seconds', { count: seconds })}
        onCommit={onHold}
      />
      {root && <RedrawBlock key={root} t={t} studio={studio} root={root} sceneId={scene.id} />}
    </>
  );
}

type WordsProps = Pick<ScenePanelProps, 'studio' | 'picked' | 'onUnpick'> & {
  field: StudioField;
  label: string;
  multiline?: boolean;
  guide?: string;
};

/** A text of the explainer, as it is being typed. */
export function Words({ studio, picked, onUnpick, field, label, multiline, guide }: WordsProps): ReactNode {
  const isPicked = picked?.path === field.path;
  return (
    <WordField
      field={field}
      label={label}
      value={studio.overrides.get(field.path) ?? field.value}
      multiline={multiline}
      guide={guide}
      autoFocus={isPicked}
      focusAt={isPicked ? picked.at : undefined}
      onChange={(text) => studio.setText(field.path, text)}
      onBlur={() => {
        void studio.flushText();
        if (isPicked) onUnpick();
      }}
    />
  );
}

/** Where there are several of a kind, they are counted. */
function labelled(fields: readonly StudioField[], t: StudioTranslate): { field: StudioField; label: string }[] {
  const roles = fields.map(({ path }) => shownRole(path));
  return fields.map((field, at) => {
    const role = roles[at]!;
    const label = t(`motion.studio.field.${role}`);
    const isOneOfMany = roles.filter((other) => other === role).length > 1;
    const number = roles.slice(0, at + 1).filter((other) => other === role).length;
    return { field, label: isOneOfMany ? `${label} ${number}` : label };
  });
}

/** Answers and points are written with a text of their own or as plain texts, and are called the same. */
function shownRole(path: string): FieldRole {
  const role = fieldRole(path);
  const other = fieldRole(path.endsWith('.text') ? path.slice(0, -'.text'.length) : `${path}.text`);
  return ['label', 'other'].includes(role) && !['label', 'other'].includes(other) ? other : role;
}
