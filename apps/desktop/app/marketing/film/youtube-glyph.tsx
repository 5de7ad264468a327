// The mark of the video platform.
import type { ReactNode } from 'react';

export function YouTubeGlyph(): ReactNode {
  return (
    <svg width="20" height="14" viewBox="0 0 20 14" aria-hidden="true">
      <rect width="20" height="14" rx="4" fill="currentColor" />
      <path d="M8 4v6l5-3z" fill="#fff" />
    </svg>
  );
}
