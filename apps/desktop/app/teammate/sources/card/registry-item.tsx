// What a look has left in a thread. Its code comes with the first of them.
import type { ReactNode } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import type { ThreadExtItem } from '../../thread/view-model/thread.ts';
import { SOURCES_ITEM } from './after-look.ts';

const SourcesExtItem = lazyNamed(() => import('./dock-panel.tsx'), 'SourcesExtItem');

export function RegistryItem(props: { item: ThreadExtItem; env: ThreadEnv; live?: number }): ReactNode {
  return props.item.type === SOURCES_ITEM && <SourcesExtItem {...props} />;
}
