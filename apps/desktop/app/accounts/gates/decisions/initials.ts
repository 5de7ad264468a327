// The letters that stand for a person or a workspace beside a question about them.
import { personalWorkspaceOwnerName } from '../../../core/workspace/workspace-name.ts';

/** Of the first word and the last one. Somebody's own workspace has their letters. */
export function initialsOf(name: string): string {
  const words = (personalWorkspaceOwnerName(name) ?? name).trim().split(/\s+/).filter(Boolean);
  const first = [...(words[0] ?? '?')][0]!;
  const last = words.length > 1 ? [...words.at(-1)!][0]! : '';
  return (first + last).toLocaleUpperCase();
}
