// What films are made of in the active workspace, and what follows when one lies in it.
import { parentOf } from '#shared/files/drive-path.ts';
import { moveFilmSources } from '../../chat/video/flow-state.ts';
import type { VideoDoor } from '../../chat/view/video-slot.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { wholeItemPath } from '../../drive/model/page-folder.ts';
import { onPathMove } from '../files/path-moves.ts';
import { folderTree, refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';

onPathMove(moveFilmSources);

export const FILMS: VideoDoor = {
  folders() {
    const { folders, workspaceRootFiles } = folderTree.get();
    return [...folders, { name: '', tree: workspaceRootFiles }];
  },
  async saveFirst(paths) {
    const saved = await Promise.all(paths.map((path) => flushPendingSave({ of: path })));
    return saved.every(Boolean);
  },
  folderBeside(path) {
    const tree = folderTree.get();
    const whole = wholeItemPath(path, tree);
    const scope = tree.folders.find((folder) => folder.path === whole)?.accessScope;
    // Beside a folder that only some people see, everybody would see the film.
    const isKept = scope === 'PRIVATE' && activeWorkspace.get()?.kind === 'STANDARD';
    return parentOf(isKept ? path : whole);
  },
  onMade: (path) => void refreshTreeForPath(path),
};
