// Which folders colleagues may ask for. Nothing goes without its owner yet: that is the next question.
import { Plus } from 'lucide-react';
import type { DragEvent, ReactNode } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import { FoldersPicture } from '../../pictures/scenes.tsx';
import type { Ot } from '../../words.ts';
import { PlaceRow } from '../choose/place-row.tsx';
import { StepFoot, StepPage, type StepProps } from '../step-page.tsx';
import { useSharedPlaces } from './use-shared-places.ts';

export function PlacesStep({ env, ot, context, end, onLater }: StepProps): ReactNode {
  const { workspaceId } = env.tm.state;
  return (
    <SharePlaces
      ot={ot}
      host={env.host}
      teamIds={workspaceId ? [workspaceId] : null}
      isDesktop={context.runtime === 'desktop'}
      onShared={(shared) => end({ shared })}
      onLater={onLater}
    />
  );
}

export interface SharePlacesProps {
  ot: Ot;
  host: TeammateHost;
  /** With whom; null for everybody whom the host means. */
  teamIds: string[] | null;
  isDesktop: boolean;
  /** How many folders. */
  onShared(count: number): void;
  onLater(): void;
}

export function SharePlaces({ ot, onLater, ...given }: SharePlacesProps): ReactNode {
  const places = useSharedPlaces(given);
  const { rows, checked, busy, isFailed, drop } = places;
  const onDrop = (event: DragEvent): void => {
    event.preventDefault();
    void places.dropped(event.dataTransfer);
  };
  return (
    <>
      <StepPage picture={<FoldersPicture />} title={ot('tmo.places.title')} line={ot('tmo.places.line')}>
        {rows.length > 0 && (
          <ul
            className="tmo-rows"
            aria-label={ot('tmo.places.title')}
            onDragOver={(event) => !given.isDesktop && event.preventDefault()}
            onDrop={onDrop}
          >
            {rows.map(({ key, name, sub, kind }) => (
              <PlaceRow
                key={key}
                name={name}
                sub={kind === 'picked' ? ot('tmo.places.picked') : sub}
                isOn={checked.has(key)}
                isNew={kind === 'picked'}
                disabled={busy !== null || kind === 'picked'}
                onToggle={() => places.toggle(key)}
              />
            ))}
          </ul>
        )}
        <Button className="tmo-add" busy={busy === 'pick'} onClick={() => void places.pick()}>
          <Plus size={16} aria-hidden="true" />
          {ot('tmo.places.add')}
        </Button>
        {(drop?.explain || isFailed) && (
          <p className="tmo-problem" role="alert">
            {ot(`tmo.places.problem.${drop?.explain ?? 'failed'}`)}
          </p>
        )}
      </StepPage>
      <StepFoot
        go={ot('tmo.places.go')}
        busy={busy === 'share'}
        disabled={checked.size === 0}
        onGo={() => void places.share()}
        skip={ot('tmo.places.later')}
        onSkip={onLater}
        note={ot('tmo.places.note')}
      />
    </>
  );
}
