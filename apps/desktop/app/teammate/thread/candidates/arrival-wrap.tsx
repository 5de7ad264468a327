// What other areas put around a file that has come or is on its way. The first one lies closest to it.
import type { ReactNode } from 'react';
import { useStore } from '../../../core/store.ts';
import type { ArrivalProps } from '../extensions/extension.ts';
import { threadExtVersion, W3_EXTS } from '../extensions/registry.ts';

export function W3Arrival({ children, ...about }: ArrivalProps): ReactNode {
  useStore(threadExtVersion);
  let whole = children;
  for (const [, { Arrival }] of W3_EXTS) if (Arrival) whole = <Arrival {...about}>{whole}</Arrival>;
  return whole;
}
