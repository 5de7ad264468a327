// The rows of the person who is asked.
import type { ComponentType } from 'react';
import type { AutoItem, OwnerItem } from '../../view-model/thread.ts';
import type { RowProps } from '../row.tsx';
import { AskIn } from './ask-in.tsx';
import { AutoNote } from './auto-note.tsx';
import { AskOver, DeclinedOut } from './declined.tsx';
import { Sent } from './sent.tsx';

/**
 * Ties each type of owner item, and auto, to the component that draws it. The mapped type makes a
 * missing entry a type error once OwnerItem gains another type.
 */
export const GIVEN_ROWS: { [Type in OwnerItem['type']]: ComponentType<RowProps<OwnerItem>> } & {
  auto: ComponentType<RowProps<AutoItem>>;
} = {
  'ask-in': AskIn,
  sent: Sent,
  declined: DeclinedOut,
  over: AskOver,
  auto: AutoNote,
};
