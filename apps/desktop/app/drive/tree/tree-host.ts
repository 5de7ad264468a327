// What the folder tree asks of the shell. The tree changes no file by itself.
import type { RowActions } from '../browser/menu/row-menu.tsx';
import type { Guide } from '../search/guide-match.ts';

export interface TreeHost {
  /** `words` are those by which a search has found it. */
  onOpenFilePath(path: string, words?: string): void;
  onMoveItem?(path: string, folder: string): void;
  /** Hears of every item that gets another path, by whomever. Answers how to leave. */
  followMoves?(hear: (path: string, newPath: string) => void): () => void;
  namesIn?(folder: string): Promise<readonly string[]>;
  /** The name is trimmed, and not empty. */
  onRenameItem?(path: string, name: string, isFolder: boolean): void;
  onDeleteItem?(path: string, options?: { skipConfirm: boolean }): void;
  /** A row was clicked with either button: its folder, or the empty text for a file. */
  onFolderClick?(path: string): void;
  /** A folder was clicked; with `isAskedFor`, the person said that they want to go there. */
  onShowFolder?(path: string, isAskedFor?: boolean): void;
  /** A folder shows its rows: whatever is not known of it yet is read now. */
  onFolderExpand?(path: string): void;
  /** The workspace's root was picked. */
  onFolderSelect?(none: null): void;
  /** The pointer has come to a page's row. */
  onPageHover?(path: string): void;
  onOpenSharedFolder?(path: string, label: string): void;
  onCollapseSharedFolder?(path: string): void;
  /** With it, a search also asks the AI which guide is meant. */
  onLaunchGuide?(guide: Guide): void;
  /** Hands a request about a folder to the AI. False when it can't be taken now. */
  onAskAi?(folder: string, request: string): boolean;
  onGitHubCommit?(path: string, name: string): void;
  onGitHubPull?(path: string, name: string): void;
  /** The two entries of an explainer video's menu. */
  onExportExplainer?(path: string, name: string): void;
  onInsertExplainer?(path: string, name: string): void;
  /** The other entries of the rows' menus. */
  actions?: RowActions;
  /** A running generation holds the item. */
  isLocked?(path: string): boolean;
  isStarred?(path: string): boolean;
  hasSyncConflicts?(path: string): boolean;
}
