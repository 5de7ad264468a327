// An experiment on the board.
import { memo } from 'react';
import type { Experiment } from '#shared/service/growth/kelvora.ts';
import { labelOf } from '../../model/labels.ts';
import { Card } from './card.tsx';

/**
 * Shows an experiment as a common card without a mark, its status in words below the title, and
 * passes its id on when picked.
 */
export interface ExperimentCardProps {
  x: Experiment;
  selected: boolean;
  onPick(id: string): void;
}

export const ExperimentCard = memo(function ExperimentCard({ x, selected, onPick }: ExperimentCardProps) {
  return <Card title={x.title} meta={labelOf(x.status)} selected={selected} onPick={() => onPick(x.id)} />;
});
