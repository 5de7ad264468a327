// Something that was said as a rule: it waits for the person's yes, or is one.
import type { ReactNode } from 'react';
import type { OpenCardProps } from './open-card.tsx';
import { OpenCard } from './open-card.tsx';
import { RuleRow } from './rule-row.tsx';

export interface RuleCardProps extends OpenCardProps {
  onOpenShare?: (() => void) | undefined;
}

export function RuleCard({ onOpenShare, ...props }: RuleCardProps): ReactNode {
  const { item } = props;
  if (item.state === 'open') return <OpenCard {...props} />;
  return item.state === 'confirmed' && <RuleRow {...props} onOpenShare={onOpenShare} />;
}
