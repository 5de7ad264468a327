// Which folders colleagues may ask for. Nothing goes without its owner yet: that is the next question.
import { Plus } from 'lucide-react';
import { type DragEvent, type ReactNode, useState } from 'react';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { admitsTeam, isShared } from '#shared/teammate/rules/rule-tests.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import { FoldersPicture } from '../../pictures/scenes.tsx';
import { PlaceRow } from '../choose/place-row.tsx';
import { StepFoot, StepPage, type StepProps } from '../step-page.tsx';
import { useSharedPlaces } from './use-shared-places.ts';

/**
 * Ties the question to the run: the team and its folders come from the state, and the number of
 * shared folders goes back through `end`.
 */
export function PlacesStep({ env, t, context, end, onLater }: StepProps): ReactNode {
  const { workspaceId, folders } = env.tm.state;
  // Taken once, when the step opens, so folders that change during the step don't alter what
  // counts as shared before. With a workspace only folders that admit this team count, without one
  // those that are shared at all.
  const [shared] = useState(() =>
    folders.filter((folder) => (workspaceId ? admitsTeam(folder, workspaceId) : isShared(folder))),
  );
  return (
    <SharePlaces
      t={t}
      shared={shared}
      host={env.host}
      teamIds={workspaceId ? [workspaceId] : null}
      isDesktop={context.runtime === 'desktop'}
      onShared={(shared) => end({ shared })}
      onLater={onLater}
    />
  );
}

export interface SharePlacesProps {
  t: Translate;
  host: TeammateHost;
  /** With whom; null for everybody whom the host means. */
  teamIds: string[] | null;
  /**
   * Not read in this component; it goes on to `useSharedPlaces` with the other given props.
   */
  isDesktop: boolean;
  /** What they may ask for already: somebody has come back to the question. */
  shared: readonly Pick<FolderRule, 'path' | 'name'>[];
  /** How many folders. */
  onShared(count: number): void;
  onLater(): void;
}

/**
 * Only draws: rows, ticks and what is under way come from `useSharedPlaces`, which gets everything
 * but the words and `onLater`. Only rows of the kind "suggested" can be toggled, and only while
 * nothing is busy; the others keep their tick as it is.
 */
export function SharePlaces({ t, onLater, ...given }: SharePlacesProps): ReactNode {
  const places = useSharedPlaces(given);
  const { rows, checked, busy, isFailed, drop } = places;
  // One problem at a time, and the reason from a drop comes first. A drop with `shared` 2 and
  // `explain` "blocked-root" says "blocked-root"; with `explain` null it says "failed" if
  // `isFailed` is set, and otherwise "pick". With `shared` 0 and no failure nothing is said.
  const problem = drop?.explain ?? (isFailed ? 'failed' : drop?.shared ? 'pick' : null);
  const onDrop = (event: DragEvent): void => {
    // Keeps the browser from opening what was dropped. The list also has to cancel `dragover`, or
    // it would get no drop at all.
    event.preventDefault();
    // Handed over within the event itself, because the browser empties the transfer once the
    // handler has returned.
    void places.dropped(event.dataTransfer);
  };
  // The list is also the place to drop folders on, so it takes drops only when there are rows. The
  // button for adding one is there in either case, and going on needs at least one tick.
  return (
    <>
      <StepPage picture={<FoldersPicture />} title={t('tmo.places.title')} line={t('tmo.places.line')}>
        {rows.length > 0 && (
          <ul
            className="tmo-rows"
            aria-label={t('tmo.places.title')}
            onDragOver={(event) => event.preventDefault()}
            onDrop={onDrop}
          >
            {rows.map(({ key, name, sub, kind }) => (
              <PlaceRow
                key={key}
                name={name}
                sub={kind === 'picked' ? t('tmo.places.picked') : sub}
                isOn={checked.has(key)}
                isNew={kind === 'picked'}
                disabled={busy !== null || kind !== 'suggested'}
                onToggle={() => places.toggle(key)}
              />
            ))}
          </ul>
        )}
        <Button className="tmo-add" busy={busy === 'pick'} onClick={() => void places.pick()}>
          <Plus size={16} aria-hidden="true" />
          {t('tmo.places.add')}
        </Button>
        {problem && (
          <p className="tmo-problem" role="alert">
            {t(`tmo.places.problem.${problem}`, { button: t('tmo.places.add') })}
          </p>
        )}
      </StepPage>
      <StepFoot
        go={t('tmo.places.go')}
        busy={busy === 'share'}
        disabled={checked.size === 0}
        onGo={() => void places.share()}
        skip={t('tmo.places.later')}
        onSkip={onLater}
        note={t('tmo.places.note')}
      />
    </>
  );
}
