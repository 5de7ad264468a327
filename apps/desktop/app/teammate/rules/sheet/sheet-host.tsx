// Shows the sheet of what goes without asking while it is open. Its code comes with its first opening.
import { type ReactNode, useEffect } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { useStore } from '../../../core/store.ts';
import type { WithoutAskingInputs } from './list.tsx';
import { sheetHosts, withoutAskingSheet } from './sheet-store.ts';

const SheetBox = lazyNamed(() => import('./sheet-box.tsx'), 'SheetBox');

export function WithoutAskingSheetHost(props: WithoutAskingInputs): ReactNode {
  const { open, focus, n } = useStore(withoutAskingSheet);
  useEffect(() => {
    sheetHosts.update((count) => count + 1);
    return () => {
      sheetHosts.update((count) => count - 1);
      // Whoever comes back finds no sheet that they had left.
      withoutAskingSheet.close();
    };
  }, []);
  return open && <SheetBox key={n} {...props} focus={focus} />;
}
