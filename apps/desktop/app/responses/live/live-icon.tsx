// The sign of the live answers: four bars of different heights.
import type { ReactNode } from 'react';

export function IconLiveAnswers({ size = 18 }: { size?: number }): ReactNode {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={2.2}
      strokeLinecap="round"
      aria-hidden="true"
    >
      <path d="M4.5 20v-6M9.5 20V5M14.5 20v-9M19.5 20V9" />
    </svg>
  );
}
