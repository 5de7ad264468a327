// An observation on the board. One that has reached the top rung is the only dark card there.
import { memo } from 'react';
import type { Observation } from '#shared/service/growth/kelvora.ts';
import { say } from '../../words/say.ts';
import { Card, type Mark } from './card.tsx';
import { directionMark } from './direction-marks.ts';

const TOP: Mark = { glyph: '◆', tone: 'kl-light-hard', name: 'Kelvora' };

export interface EvidenceCardProps {
  e: Observation;
  selected: boolean;
  /** The same function for all cards spares drawing those that stay as they are. */
  onPick(id: string): void;
}

export const EvidenceCard = memo(function EvidenceCard({ e, selected, onPick }: EvidenceCardProps) {
  return (
    <Card
      title={e.title}
      mark={e.kelvora ? TOP : directionMark(e.direction)}
      meta={say(e.source)}
      selected={selected}
      isHard={e.kelvora}
      onPick={() => onPick(e.id)}
    />
  );
});
