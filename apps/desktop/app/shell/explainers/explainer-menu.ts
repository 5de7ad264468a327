// What the drive's menus offer for a file that is an explainer.
import { useMemo } from 'react';
import { useStore } from '../../core/store.ts';
import type { ExplainerMenu } from '../../drive/browser/menu/row-menu.tsx';
import { useKnownExplainers } from '../../drive/tree/rules/known-explainers.ts';
import { motionDoors } from '../../motion/flags.ts';
import { exportExplainer, insertExplainer } from './explainer-doors.ts';

/** Null where the service makes none. */
export function useExplainerMenu(workspace: string): ExplainerMenu | null {
  const isOffered = useStore(motionDoors, ({ explainers }) => explainers);
  const { isExplainer } = useKnownExplainers(workspace || undefined, isOffered);
  return useMemo(
    () => (isOffered ? { isExplainer, onExport: exportExplainer, onInsert: insertExplainer } : null),
    [isOffered, isExplainer],
  );
}
