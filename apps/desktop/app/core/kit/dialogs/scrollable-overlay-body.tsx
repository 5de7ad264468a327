// What scrolls inside the fixed frame of an overlay, between its head and its foot.
import type { ComponentProps, ReactNode } from 'react';
import './dialogs.css';

export function ScrollableOverlayBody({ className = '', ...more }: ComponentProps<'div'>): ReactNode {
  return <div {...more} className={`ds-overlay-body ${className}`.trim()} />;
}
