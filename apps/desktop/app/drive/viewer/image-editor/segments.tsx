// The editor's two small controls: one choice of a few, with a highlight that travels to it, and a slider.
import type { LucideIcon } from 'lucide-react';
import { type CSSProperties, type ReactNode, useId } from 'react';
import { useTabInk } from '../../../core/kit/motion/tab-ink.ts';

export interface SegmentsProps<Id extends string> {
  name: string;
  options: { id: Id; label: string; Icon?: LucideIcon }[];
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
    <div ref={listRef} className="ie-segments" role="group" aria-label={name}>
      <span ref={inkRef} className="ie-thumb" aria-hidden="true" />
      {options.map(({ id, label, Icon }) => (
        <button
          key={id}
          type="button"
          aria-label={label}
          aria-pressed={id === chosen}
          onClick={() => onChoose(id)}
        >
          {Icon && <Icon size={16} aria-hidden="true" />}
          <span>{label}</span>
        </button>
      ))}
    </div>
  );
}

export interface SliderProps {
  label: string;
  /** The value in words; without them the label is for screen readers only. */
  shown?: string;
  min: number;
  max: number;
  step?: number;
  value: number;
  /** Where the filled part of the track begins, and where a double click puts the value. */
  rest?: number;
  onChange(value: number): void;
}

export function Slider({ label, shown, min, max, step, value, rest, onChange }: SliderProps): ReactNode {
  const id = useId();
  const [from, to] = [rest ?? min, value]
    .sort((a, b) => a - b)
    .map((end) => `${((end - min) / (max - min)) * 100}%`);
  return (
    <div className="ie-slider">
      <label htmlFor={id} className={shown ? undefined : 'ds-hidden-text'}>
        {label}
      </label>
      {shown && <span aria-hidden="true">{shown}</span>}
      <input
        id={id}
        type="range"
        dir="ltr"
        {...{ min, max, step, value }}
        title={shown ? undefined : label}
        style={{ '--from': from, '--to': to } as CSSProperties}
        onChange={({ target }) => onChange(target.valueAsNumber)}
        onDoubleClick={() => onChange(rest ?? value)}
      />
    </div>
  );
}
