// Draws an item of a thread: by its type, or by the area that added it.
import type { ComponentType, ReactNode } from 'react';
import { ExtItem } from '../extensions/layers.tsx';
import type { ThreadExtItem, ThreadItem } from '../view-model/thread.ts';
import { ASKED_ROWS } from './asked/asked-rows.ts';
import { GIVEN_ROWS } from './given/given-rows.ts';
import type { RowProps } from './row.tsx';

// Each component takes the items of its own type.
const ROWS = { ...ASKED_ROWS, ...GIVEN_ROWS } as Record<string, ComponentType<RowProps<unknown>> | undefined>;

export function ThreadRow(props: RowProps<ThreadItem | ThreadExtItem>): ReactNode {
  const Own = Object.hasOwn(ROWS, props.item.type) && ROWS[props.item.type];
  return Own ? <Own {...props} /> : <ExtItem {...props} item={props.item as ThreadExtItem} />;
}
