// Where something that was made is put, and what a chat shows of it.
import { Globe } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { Button } from '../core/kit/controls/button.tsx';
import { showToast } from '../core/kit/notices/notices.ts';
import { ChatArtifactThumb } from '../create/chat-thumbs/artifact-thumb.tsx';
import type { PicturedArtifact } from '../create/chat-thumbs/to-capture.ts';
import { PagePicker } from '../create/pages/page-picker.tsx';
import type { PickableFolder } from '../create/pages/pickable-pages.ts';
import { KitRow } from './kit-row.tsx';

/**
 * The name is what follows the last slash: 'w/Boats/Knots.html' has it at index 7, so the name
 * starts at 8 and is 'Knots.html'. For a path without a slash, lastIndexOf gives -1 and the whole
 * path is the name.
 */
const page = (path: string, updatedAt: number): TreeNode => ({
  type: 'file',
  name: path.slice(path.lastIndexOf('/') + 1),
  path,
  updatedAt,
});
/**
 * The times are small numbers that matter by their order alone: Knots.html with 5 is the newest,
 * Stalls.html with 1 the oldest. No two are equal, so the order is settled. One page lies a folder
 * deeper than the rest. The `recent` path given to PagePicker repeats one of these paths and has
 * to be changed along with it.
 */
const FOLDERS: PickableFolder[] = [
  {
    name: 'Spring fair',
    tree: [
      { type: 'folder', name: 'Plan', children: [page('w/Spring fair/Plan/index.html', 3)] },
      page('w/Spring fair/letter-to-the-helpers.html', 2),
      page('w/Spring fair/Stalls.html', 1),
    ],
  },
  { name: 'Boats', tree: [page('w/Boats/Knots.html', 5), page('w/Boats/Winter storage.html', 4)] },
];
/**
 * Has no picture of its own, as fits something still being built. The finished sample is a copy of
 * it with `thumbnailUrl` filled in.
 */
const MADE: PicturedArtifact = {
  id: 'fair',
  kind: 'page',
  mimeType: 'text/html',
  path: 'w/Fair',
  openPath: 'w/Fair/index.html',
  thumbnailUrl: null,
};
/**
 * The picture is held in the address itself, so it needs no file and no network. The colour is a
 * word because a bare # would begin the fragment and cut the drawing off.
 */
const DRAWN =
  'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 4"><path fill="teal" d="M0 0h4v4H0z"/></svg>';

/**
 * Picking a page shows its path in a notice and puts no picture anywhere. This handler leaves the
 * picker open; the state that removes it is set by `onClose`.
 */
export function CreatePieces(): ReactNode {
  const [isOpen, setOpen] = useState(false);
  const tile = <Globe size={20} aria-hidden />;
  return (
    <>
      <KitRow name="A picture goes into a page">
        <Button look="outline" onClick={() => setOpen(true)}>
          Choose a page
        </Button>
      </KitRow>
      <KitRow name="What a chat has made: being built, and there">
        <ChatArtifactThumb artifact={MADE} kind="page" building>
          {tile}
        </ChatArtifactThumb>
        <ChatArtifactThumb artifact={{ ...MADE, thumbnailUrl: DRAWN }} kind="page">
          {tile}
        </ChatArtifactThumb>
      </KitRow>
      {isOpen && (
        <PagePicker
          folders={FOLDERS}
          imageKey="w/Spring fair/media/boats.png"
          recent={['w/Boats/Winter storage.html']}
          onPick={({ path }) => showToast(path, { kind: 'success' })}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
