// What others share with the person, for the screen that lists it.
import { useEffect, useMemo, useSyncExternalStore } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import {
  type AccessibleFolder,
  accessibleShares,
  onAccessibleShares,
} from '../../drive/model/accessible-folders.ts';
import { directShares, warmSharedTrees } from './tree/shared-trees.ts';

/** While the list of shares is on screen, it is read again and its folders are looked into. */
export function useShares(isListed: boolean): readonly AccessibleFolder[] {
  const model = useSyncExternalStore(onAccessibleShares, accessibleShares);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another model holds other shares.
  const shares = useMemo(directShares, [model]);
  useEffect(() => {
    if (isListed && !isLocalContext()) void accessibleShares().refresh();
  }, [isListed]);
  useEffect(() => {
    if (!isListed) return;
    let isWanted = true;
    void warmSharedTrees(shares, () => isWanted);
    return () => {
      isWanted = false;
    };
  }, [isListed, shares]);
  return shares;
}
