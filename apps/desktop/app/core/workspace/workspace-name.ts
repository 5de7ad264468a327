// What a workspace is called on screen, and the letters that stand for it.
import { useTranslation } from '../words/provider.tsx';
import type { Translate } from '../words/translate.ts';

export function useShownWorkspaceName(name: string): string {
  return shownWorkspaceName(name, useTranslation().t);
}

/** The service names everybody's own workspace in English; people read it in their language. */
export function shownWorkspaceName(name: string, t: Translate): string {
  const owner = personalWorkspaceOwnerName(name);
  return owner ? t('workspace.ownedBy', { name: owner }) : name;
}

/** Whose own workspace this name speaks of; null for every other name. */
export function personalWorkspaceOwnerName(name: string): string | null {
  return /^(\S.*?)['’]s (?:pages|workspace)$/i.exec(name.trim())?.[1] ?? null;
}

/** Two letters at most. */
export function workspaceInitials(name: string): string {
  const words = name.split(/\s+/);
  // Of "Quay (copy)" the bracket is no letter; a name of symbols alone has those.
  const ofWords = words.flatMap((word) => word.match(/[\p{L}\p{N}]/u) ?? []);
  const letters = (ofWords.length > 0 ? ofWords : words.flatMap((word) => [...word][0] ?? [])).slice(0, 2);
  return letters.join('').toLocaleUpperCase() || 'W';
}
