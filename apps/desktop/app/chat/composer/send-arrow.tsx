/*
 * Draws the send button's arrow, hidden from screen readers because the button has its own label.
 */
import { ArrowUp } from 'lucide-react';
import type { ReactNode } from 'react';

export function SendArrow(): ReactNode {
  return <ArrowUp size={18} strokeWidth={2.2} aria-hidden="true" />;
}
