// The small controls of the drive browser's head.

import { ChevronDown, X } from 'lucide-react';
import { type DragEvent, type ReactNode, useEffect, useState } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { draggedPaths } from './dragging.ts';

interface IconBtnProps {
  label: string;
  /** Gets the button, so that a menu can open beside it. */
  onClick(button: HTMLElement): void;
  pressed?: boolean;
  hasMenu?: boolean;
  testId?: string;
  children: ReactNode;
}

/**
 * `aria-pressed` is passed on as given. Left undefined, the attribute is absent and the button is
 * read out as a plain one; `false` makes it a toggle that is off.
 */
export function IconBtn({ label, onClick, pressed, hasMenu, testId, children }: IconBtnProps): ReactNode {
  return (
    <IconButton
      label={label}
      className="db-round"
      testId={testId}
      aria-pressed={pressed}
      aria-haspopup={hasMenu ? 'menu' : undefined}
      onClick={(event) => onClick(event.currentTarget)}
    >
      {children}
    </IconButton>
  );
}

interface FilterChipProps {
  label: string;
  active: boolean;
  /**
   * Gets the chip itself, even when the press landed on the icon inside it, so that a menu can be
   * placed by it.
   */
  onOpen(anchor: HTMLElement): void;
  onClear(): void;
}

/** While a filter is set, a press takes it away. */
export function FilterChip({ label, active, onOpen, onClear }: FilterChipProps): ReactNode {
  return (
    <button
      type="button"
      className="db-chip"
      data-active={active || undefined}
      aria-haspopup={active ? undefined : 'menu'}
      aria-pressed={active}
      onClick={(event) => (active ? onClear() : onOpen(event.currentTarget))}
    >
      {label}
      {active ? <X size={14} aria-hidden="true" /> : <ChevronDown size={14} aria-hidden="true" />}
    </button>
  );
}

interface PillProps {
  onClick(): void;
  danger?: boolean;
  label?: string;
  testId?: string;
  children: ReactNode;
}

/**
 * A `label` is both tooltip and accessible name, and as the name it replaces the visible text.
 * Without it the children name the button.
 */
export function Pill({ onClick, danger, label, testId, children }: PillProps): ReactNode {
  return (
    <button
      type="button"
      className="db-pill"
      data-danger={danger || undefined}
      data-testid={testId}
      aria-label={label}
      title={label}
      onClick={onClick}
    >
      {children}
    </button>
  );
}

interface TrailLinkProps {
  label: string;
  onClick(): void;
  /** Takes items that are dropped on the crumb. */
  onDropPaths?(paths: string[]): void;
}

export function TrailLink({ label, onClick, onDropPaths }: TrailLinkProps): ReactNode {
  const [isOver, setOver] = useState(false);
  const drop = (event: DragEvent): void => {
    // A drop isn't followed by a dragleave, so the highlight has to be taken off here.
    setOver(false);
    const paths = draggedPaths(event);
    // With no paths of a drag that is under way, the event is left untouched for whatever lies
    // around the crumb.
    if (paths.length === 0) return;
    event.preventDefault();
    // Keeps a drop target around the crumb from taking the same items a second time.
    event.stopPropagation();
    onDropPaths?.(paths);
  };
  return (
    <button
      type="button"
      title={label}
      data-over={isOver || undefined}
      onClick={onClick}
      onDragOver={(event) => {
        // An element accepts drops only if its dragover is cancelled. A crumb without a handler
        // therefore refuses them and doesn't light up.
        if (!onDropPaths) return;
        event.preventDefault();
        setOver(true);
      }}
      onDragLeave={() => setOver(false)}
      onDrop={drop}
    >
      {label}
    </button>
  );
}

/** True while a part that has just been switched off plays its leaving animation. */
export function useLeaving(active: boolean, durationMs = 240): boolean {
  const [was, setWas] = useState(active);
  const [isLeaving, setLeaving] = useState(false);
  // The change is noticed while rendering, and React renders again before anything is committed.
  // In an effect it would come too late: the caller would already have removed the part that is to
  // be animated.
  if (was !== active) {
    setWas(active);
    setLeaving(!active && !prefersReducedMotion());
  }
  // Being switched on again, or unmounted, clears the timer.
  useEffect(() => {
    if (!isLeaving) return;
    const timer = setTimeout(() => setLeaving(false), durationMs);
    return () => clearTimeout(timer);
  }, [isLeaving, durationMs]);
  // In the very render in which `active` comes back, `isLeaving` still holds its old value, so
  // `active` has the last word.
  return isLeaving && !active;
}
