// Draws what the rules add to a thread. Its code comes with the first of them.
import type { ReactNode } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import type { ThreadExtItem } from '../../thread/view-model/thread.ts';
import { noteEnv } from './last-env.ts';
import type { RuleItem } from './thread-items.ts';

/**
 * Loaded only when a rule item is first drawn, so a thread without any doesn't fetch it.
 */
const RuleuxItem = lazyNamed(() => import('./ruleux-item.tsx'), 'RuleuxItem');

/**
 * The type argument refuses a name that RuleItem doesn't have, but it doesn't tell when one is
 * left out. A new type must be added here too, or ThreadItem draws nothing for it.
 */
const TYPES: ReadonlySet<string> = new Set<RuleItem['type']>([
  'rule-said',
  'rule-offer',
  'rule-held',
  'rule-back',
  'rule-starter',
  'rule-suggestion',
  'rule-digest',
]);

export interface ThreadItemProps {
  item: ThreadExtItem;
  env: ThreadEnv;
  live?: number;
}

export function ThreadItem({ item, env, live }: ThreadItemProps): ReactNode {
  // Makes the cast below hold, and keeps noteEnv to items of the rules.
  if (!TYPES.has(item.type)) return null;
  noteEnv(env);
  return <RuleuxItem item={item as ThreadExtItem & RuleItem} env={env} live={live} />;
}
