// Folders that the computer thinks worth sharing.
import { useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { FolderSuggestion } from '#shared/teammate/records/folder-rule.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';

/**
 * Fetches the host's suggested folders into component state. The empty list also stands for a
 * missing host method, a failed call and an answer that isn't an array.
 */
const log = createLogger('teammate');
const NONE: readonly FolderSuggestion[] = [];

/** Asked once for each host; none where a suggested folder couldn't be shared. */
export function useSuggestions(
  host: Pick<TeammateHost, 'suggestFolders' | 'shareSuggestedFolder'>,
): readonly FolderSuggestion[] {
  const [found, setFound] = useState(NONE);
  useEffect(() => {
    // A change of host empties the list first, so the former host's folders don't linger while the
    // new call runs.
    setFound(NONE);
    if (!host.suggestFolders || !host.shareSuggestedFolder) return;
    // Cleared on cleanup, so an answer that arrives after a change of host or an unmount is
    // dropped instead of replacing newer state.
    let isShown = true;
    host.suggestFolders().then(
      (folders) => isShown && setFound(Array.isArray(folders) ? folders : NONE),
      (error) => log.warn('[share-home] suggestions failed', { code: errCode(error) }),
    );
    return () => {
      isShown = false;
    };
  }, [host]);
  return found;
}
