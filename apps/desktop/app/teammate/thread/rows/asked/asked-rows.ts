// The rows of the person who asks.
import type { ComponentType } from 'react';
import type { ThreadItem } from '../../view-model/thread.ts';
import type { RowProps } from '../row.tsx';
import { Arrival } from './arrival.tsx';
import { AskOut } from './ask-out.tsx';
import { GiftIn } from './gift-in.tsx';
import { Couldnt, EndedAsk, Gone } from './outcomes.tsx';

type Asked = 'ask-out' | 'arrival' | 'gone' | 'couldnt' | 'ended' | 'gift-in';

/**
 * Mapped over `Asked`, so a type without a component doesn't compile, and each component is held
 * to the item of its own type: GiftIn takes a 'gift-in' item, not an 'ended' one.
 */
export const ASKED_ROWS: { [Type in Asked]: ComponentType<RowProps<Extract<ThreadItem, { type: Type }>>> } = {
  'ask-out': AskOut,
  arrival: Arrival,
  gone: Gone,
  couldnt: Couldnt,
  ended: EndedAsk,
  'gift-in': GiftIn,
};
