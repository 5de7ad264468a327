// A belief on the board.
import { memo } from 'react';
import type { Belief } from '#shared/service/growth/kelvora.ts';
import { labelOf } from '../../model/labels.ts';
import { Card, type Mark } from './card.tsx';

/**
 * Turns a belief into the common card, adding up its four evidence counts for the line below the
 * title and reporting a pick by the belief's id.
 */
const INVESTIGATED: Mark = { glyph: '◈', name: 'Open investigation' };
const CRITICAL: Mark = { glyph: '●', tone: 'kl-light-c1', name: labelOf('CRITICAL') };

export interface AssumptionCardProps {
  a: Belief;
  selected: boolean;
  /** The open question is about it. */
  investigating: boolean;
  onPick(id: string): void;
}

export const AssumptionCard = memo(function AssumptionCard(props: AssumptionCardProps) {
  const { a, selected, investigating, onPick } = props;
  // A card has room for one mark, so the open investigation wins over critical importance.
  const mark = investigating ? INVESTIGATED : a.importance === 'CRITICAL' ? CRITICAL : null;
  // A sum of 0 is falsy and reads "No evidence"; 4 reads "4 evidence".
  const count = a.supportingCount + a.weakeningCount + a.neutralCount + a.mixedCount;
  return (
    <Card
      title={a.statement}
      mark={mark}
      meta={`${count || 'No'} evidence`}
      selected={selected}
      onPick={() => onPick(a.id)}
    />
  );
});
