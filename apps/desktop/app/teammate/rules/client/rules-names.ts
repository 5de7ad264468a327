// The names that rules are read and shown with, for all screens. The rules layer keeps them current.
import { createStore } from '../../../core/store.ts';
import type { RuleContext } from '../reading/rule-draft.ts';

const names = createStore<RuleContext>({});

export const rulesNames = (): RuleContext => names.get();
export const setRulesNames = (context: RuleContext): void => names.set(context);

/** Nobody can ask for a file, whatever the rules say. */
export function sharesNothing({ folderPaths }: RuleContext): boolean {
  return folderPaths?.every(({ mode }) => mode === 'never') ?? false;
}
