// A round button of the bar above the drive.

import type { ReactNode } from 'react';
import './icon-btn.css';

interface IconBtnProps {
  label: string;
  onClick(): void;
  testId?: string;
  children: ReactNode;
}

export function IconBtn({ label, onClick, testId, children }: IconBtnProps): ReactNode {
  return (
    <button
      type="button"
      className="tb-round"
      aria-label={label}
      title={label}
      data-testid={testId}
      onClick={onClick}
    >
      {children}
    </button>
  );
}
