// What a workspace is called on screen, and the letters that stand for it.
import { DEFAULT_LOCAL_NAME } from '#shared/shell/local-identity.ts';
import { localWorkspaceNameI18nKey } from '../private-mode/this-computer.ts';
import { useTranslation } from '../words/provider.tsx';
import type { Translate } from '../words/translate.ts';

export function useShownWorkspaceName(name: string): string {
  return shownWorkspaceName(name, useTranslation().t);
}

/** Everybody's own workspace, and the one on a computer that has met no service, have English names; people read them in their language. */
export function shownWorkspaceName(name: string, t: Translate): string {
  if (name === DEFAULT_LOCAL_NAME) return t(localWorkspaceNameI18nKey());
  const owner = personalWorkspaceOwnerName(name);
  return owner ? t('workspace.ownedBy', { name: owner }) : name;
}

/** A place as a sentence names it. What the workspace on this computer is called begins with "on". */
export function placeInSentence(name: string, t: Translate): string {
  const shown = shownWorkspaceName(name, t);
  return shown === t(localWorkspaceNameI18nKey()) ? t('drive.dest.files') : shown;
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
