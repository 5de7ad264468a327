// One choice of a few that stand side by side, with a highlight that travels to the chosen one.

import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTabInk } from '../movement/tab-ink.ts';
import './choices.css';

export interface Segment<Id extends string> {
  id: Id;
  label: string;
  /** Says more under the pointer. */
  tip?: string;
  Icon?: LucideIcon;
}

export interface SegmentsProps<Id extends string> {
  /** What is chosen here, for screen readers. */
  name: string;
  options: Segment<Id>[];
  chosen: Id;
  onChoose(id: Id): void;
}

export function Segments<Id extends string>({ name, options, chosen, onChoose }: SegmentsProps<Id>): ReactNode {
  const { listRef, inkRef } = useTabInk(chosen, {
    mode: 'thumb',
    selector: '[aria-pressed="true"]',
    itemSelector: 'button',
  });
  return (
    <div ref={listRef} className="ds-segments" role="group" aria-label={name}>
      <span ref={inkRef} className="ds-thumb" aria-hidden="true" />
      {options.map((option) => (
        <SegmentButton
          key={option.id}
          {...option}
          isChosen={option.id === chosen}
          onChoose={() => onChoose(option.id)}
        />
      ))}
    </div>
  );
}

/** It keeps its name where a narrow screen hides its words. */
function SegmentButton(props: Segment<string> & { isChosen: boolean; onChoose(): void }): ReactNode {
  const { label, tip, Icon, isChosen, onChoose } = props;
  return (
    <button type="button" title={tip} aria-label={label} aria-pressed={isChosen} onClick={onChoose}>
      {Icon && <Icon size={16} aria-hidden="true" />}
      <span>{label}</span>
    </button>
  );
}
