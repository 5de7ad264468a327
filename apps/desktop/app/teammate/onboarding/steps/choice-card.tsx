// One of a few answers to a question, with what it means.
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

export interface ChoiceCardProps {
  /** The same for all answers of one question. */
  name: string;
  Icon: LucideIcon;
  title: string;
  line: string;
  isOn: boolean;
  onChoose(): void;
}

export function ChoiceCard({ name, Icon, title, line, isOn, onChoose }: ChoiceCardProps): ReactNode {
  return (
    <label className="tmo-choice">
      <Icon size={20} aria-hidden="true" />
      <span className="tmo-row-text">
        <strong>{title}</strong>
        <small>{line}</small>
      </span>
      <input type="radio" name={name} checked={isOn} onChange={onChoose} />
    </label>
  );
}
