// Opens a file of the workspace by a few letters of its name.
import { FileText } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { pageNameForPath } from '../../drive/model/page-names.ts';
import { bestFiles, flattenFiles, highlightMatch } from './file-match.ts';
import { PickPanel } from './pick-panel.tsx';

export interface QuickOpenProps {
  folders: readonly { name: string; tree: readonly TreeNode[] }[];
  onOpen(path: string): void;
  onClose(): void;
}

const MOST_FILES = 50;

export function QuickOpen({ folders, onOpen, onClose }: QuickOpenProps): ReactNode {
  const { t } = useTranslation();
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
            <Marked text={file.name} query={query} />
          </span>
          <span className="qo-place">{placeOf(file.path, file.folderName, t)}</span>
        </>
      )}
      empty={(query) => t(query ? 'quickOpen.none' : 'quickOpen.noFiles', { query })}
      onPick={(file) => onOpen(file.path)}
      onClose={onClose}
    />
  );

  /** A main page is known by its folder's name, not by its own. */
  function placeOf(path: string, folderName: string, translate: typeof t): string {
    const name = pageNameForPath(path, translate);
    return /\/index\.html?$/i.test(path) && name !== folderName ? `${folderName} / ${name}` : folderName;
  }
}

function Marked({ text, query }: { text: string; query: string }): ReactNode {
  return highlightMatch(text, query).map((run, at) => (run.isMatch ? <b key={at}>{run.text}</b> : run.text));
}
