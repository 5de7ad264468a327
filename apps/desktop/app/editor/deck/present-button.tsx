// Starts the presentation of the open deck.
import { Presentation } from 'lucide-react';
import type { ReactNode } from 'react';

export interface PresentButtonProps {
  label: string;
  title: string;
  onClick(): void;
}

export function PresentButton({ label, title, onClick }: PresentButtonProps): ReactNode {
  return (
    <button type="button" className="dk-present" title={title} data-guide="present" onClick={onClick}>
      <Presentation size={16} aria-hidden="true" />
      <span className="dk-cut">{label}</span>
    </button>
  );
}
