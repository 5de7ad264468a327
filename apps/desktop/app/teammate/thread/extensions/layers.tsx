// Where the areas draw on the thread screen.
import { createElement, type ReactNode } from 'react';
import { useStore } from '../../../core/store.ts';
import type { ThreadEnv } from '../thread-env.ts';
import type { ThreadExtItem } from '../view-model/thread.ts';
import type { AutoNoteProps, LayerProps, SlotName, SlotProps } from './extension.ts';
import { threadExtVersion, W3_EXTS } from './registry.ts';

export function W3Layer(props: LayerProps): ReactNode {
  useStore(threadExtVersion);
  return W3_EXTS.map(([area, { Layer }]) => Layer && <Layer key={area} {...props} />);
}

export function W3Slot({ name, ...context }: SlotProps & { name: SlotName }): ReactNode {
  useStore(threadExtVersion);
  return W3_EXTS.map(([area, { slots }]) => {
    const Slot = slots?.[name];
    return Slot && <Slot key={area} {...context} />;
  });
}

/** Whether anything is drawn there. */
export function hasSlot(name: SlotName): boolean {
  return W3_EXTS.some(([, { slots }]) => slots?.[name]);
}

/** What an area says of a file that went by itself, or the children. */
export function W3AutoNote({ children, ...about }: AutoNoteProps): ReactNode {
  useStore(threadExtVersion);
  let whole = children;
  for (const [, { AutoNote }] of W3_EXTS) if (AutoNote) whole = <AutoNote {...about}>{whole}</AutoNote>;
  return whole;
}

/** Each area draws the types that are its own. */
export function ExtItem(props: { item: ThreadExtItem; env: ThreadEnv; live?: number }): ReactNode {
  return W3_EXTS.map(
    ([area, { ThreadItem }]) => ThreadItem && createElement(ThreadItem, { key: area, ...props }),
  );
}
