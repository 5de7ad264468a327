// What films are made of in the active workspace, and what follows when one lies in it.
import { useMemo } from 'react';
import { moveFilmSources } from '../../chat/video/flow-state.ts';
import type { VideoDoor } from '../../chat/view/video-slot.tsx';
import { folderBeside } from '../files/folder-beside.ts';
import { onPathMove } from '../files/path-moves.ts';
import { folderTree, refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { useLookingThrough } from '../files/tree/look-through.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';

onPathMove(moveFilmSources);

export const FILMS: VideoDoor = {
  useFolders(isShown) {
    const isReading = useLookingThrough(isShown);
    // What there is when the choice begins, and once all of it has been read.
    return useMemo(() => {
      const { folders, workspaceRootFiles } = folderTree.get();
      return [...folders, { name: '', tree: workspaceRootFiles }];
    }, [isShown, isReading]);
  },
  async saveFirst(paths) {
    const saved = await Promise.all(paths.map((path) => flushPendingSave({ of: path })));
    return saved.every(Boolean);
  },
  folderBeside,
  onMade: (path) => void refreshTreeForPath(path),
};
