// A project folder of this computer that is open beside the workspace: its pages, its media, its forms and its history.
import { isUtf8 } from 'node:buffer';
import { copyFile, mkdir, readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { DesktopHost } from '../../platform/host.ts';
import { startsWithMark, textOf } from '../workspace/file-text.ts';
import { answered } from './answers.ts';
import { createPage } from './computer-files.ts';
import { readForms, registerForm } from './form-register.ts';
import { gitCommit, gitStatus } from './git.ts';
import type { PickedFolders } from './picked-folders.ts';
import { validateFsPath } from './safe-path.ts';

export function installProjectFolder(host: DesktopHost, picked: PickedFolders): void {
  // The usual check comes first, and picked folders are asked only when it refuses. If they don't
  // hold the path either, the first refusal is what the person reads. Only 'local:readFile' goes
  // this way; the other handlers accept just what `validateFsPath` lets through.
  const placeOf = (path: unknown) =>
    validateFsPath(path).catch((refusal) => {
      const place = picked.find(path);
      if (place === null) throw refusal;
      return place;
    });

  host.handle('local:readFile', (_from, path) =>
    answered(async () => {
      const bytes = await readFile(await placeOf(path));
      // Without the mark, some programs would show other letters.
      const isText = isUtf8(bytes) && !bytes.includes(0) && !startsWithMark(bytes);
      // The answer's field tells the kind. Valid UTF-8 without a zero byte or a leading mark comes
      // as `content`, everything else as `base64`: a JPEG begins with the bytes FF D8, which are
      // not valid UTF-8.
      return isText ? { content: textOf(bytes, '') } : { base64: bytes.toString('base64') };
    }),
  );

  host.handle('local:createFile', (_from, folder, name) =>
    answered(async () => {
      // The name may hold folders: for 'blog/post.html' the folder 'blog' is made first, since
      // `createPage` makes none. It checks folder and name again and refuses a missing name. The
      // empty body leaves a blank page.
      const path = await validateFsPath(join(await validateFsPath(folder), String(name ?? '')));
      await mkdir(dirname(path), { recursive: true });
      return createPage(folder, name, () => '');
    }),
  );

  host.handle('local:createFolder', (_from, parent, name) =>
    answered(async () => {
      const folderPath = await validateFsPath(join(await validateFsPath(parent), String(name ?? '')));
      // With `recursive`, missing parents are made too, and a folder that already exists counts as
      // success.
      await mkdir(folderPath, { recursive: true });
      return { folderPath };
    }),
  );

  host.handle('local:copyMedia', (_from, source, destinationFolder) =>
    answered(async () => {
      const from = await validateFsPath(source);
      const to = await validateFsPath(join(await validateFsPath(destinationFolder), 'images', basename(from)));
      await mkdir(dirname(to), { recursive: true });
      await copyFile(from, to);
      // The path is relative to the destination folder, not to the page that will show the
      // picture.
      return { relativePath: `./images/${basename(from)}` };
    }),
  );

  host.handle('local:gitStatus', (_from, folder) =>
    answered(async () => gitStatus(await validateFsPath(folder))),
  );

  host.handle('local:gitCommit', (_from, folder, message) =>
    answered(async () => {
      await gitCommit(await validateFsPath(folder), message);
      return {};
    }),
  );

  // Patterns are trimmed, and blank lines and comments dropped: 'dist', an empty line and '# logs'
  // give just ['dist']. A missing file or a refused folder gives an empty list.
  host.handle('local:gitignorePatterns', async (_from, folder) => {
    try {
      const text = await readFile(join(await validateFsPath(folder), '.gitignore'), 'utf8');
      const lines = text.split('\n').map((line) => line.trim());
      return { success: true, patterns: lines.filter((line) => line && !line.startsWith('#')) };
    } catch {
      return { success: true, patterns: [] };
    }
  });

  host.handle('local:readForms', async (_from, folder) => {
    // A refused folder answers like one without a register, so the screen gets a `forms` record in
    // either case.
    const path = await validateFsPath(folder).catch(() => null);
    return { success: true, forms: path === null ? { forms: {} } : await readForms(path) };
  });

  host.handle('local:registerForm', (_from, folder, formId, fileName, formName) =>
    answered(async () => {
      const path = await validateFsPath(folder);
      // An empty or missing form name is stored as 'Form'. The id is stored as text, but goes back
      // to the screen as it came.
      await registerForm(
        path,
        String(formId),
        String(fileName),
        (typeof formName === 'string' && formName) || 'Form',
      );
      return { formId };
    }),
  );
}
