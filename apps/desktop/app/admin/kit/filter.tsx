// What a list of the staff's shows: one kind of its records, or all.
import type { ReactNode } from 'react';
import { Choice, type ChoiceProps } from '../../core/kit/controls/choice.tsx';

/** With an empty value for all. */
export function Filter<Value extends string>({ options, ...rest }: ChoiceProps<Value>): ReactNode {
  return <Choice showsLabel options={{ '': 'All', ...options }} {...rest} />;
}
