// Something that a contractor does with a task: everything is read anew after it.

import { apiErr } from '../../../core/service/api-err.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { type Action, useAction } from '../../../core/service/use-action.ts';

export function useTaskStep<Given extends unknown[]>(
  what: string,
  act: (...given: Given) => Promise<unknown>,
  onChanged: () => Promise<void>,
): Action<Given> {
  return useAction(
    what,
    async (...given: Given) => {
      try {
        await act(...given);
      } catch (failure) {
        // The task has moved on, such as in another window.
        if (statusOf(failure) === 409) await onChanged();
        throw failure;
      }
      await onChanged();
    },
    apiErr,
  );
}
