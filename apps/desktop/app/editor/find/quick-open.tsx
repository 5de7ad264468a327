// Opens a file of the workspace by a few letters of its name.
import { FileText } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { isMainPageName } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { pageNameForPath } from '../../drive/model/page-names.ts';
import { bestFiles, flattenFiles, highlightMatch } from './file-match.ts';
import { PickPanel } from './pick-panel.tsx';

export interface QuickOpenProps {
  /**
   * Keep the same array while nothing has changed: a new one makes the whole list of files be
   * built again.
   */
  folders: readonly { name: string; tree: readonly TreeNode[] }[];
  /** Why there may be more than these. */
  unread?: 'common.loading' | 'common.filesUnread' | undefined;
  /**
   * Called after `onClose`, so the panel has already been told to close.
   */
  onOpen(path: string): void;
  onClose(): void;
}

/**
 * The limit handed to `bestFiles` for one query.
 */
const MOST_FILES = 50;

/**
 * `PickPanel` does the typing and choosing; this supplies the search, the rows and the words for
 * an empty list. There, a reason in `unread` goes before the message that nothing matches.
 */
export function QuickOpen({ folders, unread, onOpen, onClose }: QuickOpenProps): ReactNode {
  const { t } = useTranslation();
  // Flattened once per set of folders, as the search runs on every render of the panel.
  const files = useMemo(() => flattenFiles(folders), [folders]);
  return (
    <PickPanel
      label={t('quickOpen.title')}
      placeholder={t('quickOpen.placeholder')}
      testId="quick-open"
      find={(query) => bestFiles(files, query, MOST_FILES)}
      keyOf={(file) => file.path}
      row={(file, query) => (
        <>
          <FileText size={18} aria-hidden="true" />
          <span className="qo-name">
            <Marked text={pageNameForPath(file.path, t) || file.name} query={query} />
          </span>
          <span className="qo-place">{placeOf(file.path)}</span>
        </>
      )}
      empty={(query) => t(unread ?? (query ? 'quickOpen.none' : 'quickOpen.noFiles'), { query })}
      onPick={(file) => onOpen(file.path)}
      onClose={onClose}
    />
  );
}

/**
 * The position is enough as a key, since the runs keep no state.
 */
function Marked({ text, query }: { text: string; query: string }): ReactNode {
  return highlightMatch(text, query).map((run, at) => (run.isMatch ? <b key={at}>{run.text}</b> : run.text));
}

/** The folders around a page. A main page is called after its own folder, which says nothing more then. */
function placeOf(path: string): string {
  // Drops the first part and the file name: `w/a/b/c.html` gives `a / b`. For a main page in the
  // same folder, `b` goes too and `a` is left. A file right under the first part gives an empty
  // text.
  const folders = path.split('/').slice(1, -1);
  return (isMainPageName(path.split('/').at(-1)!) ? folders.slice(0, -1) : folders).join(' / ');
}
