// What a person does with a file that they have found on their own computer.
import { sep } from 'node:path';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import type { AgentCore, FileHere } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { isLeftAlone } from '../receiving/what-runs.ts';

type OpeningVerb = 'view' | 'check' | 'reveal' | 'where' | 'candidateFile' | 'appsFor' | 'openWith';

export function openingVerbs(core: AgentCore): MineAnswers<OpeningVerb> {
  const { desk, ownFiles } = core;

  // For the verbs that can't go on without a file. The verbs where and candidateFile read for
  // themselves and pass on an empty answer instead of failing.
  async function fileOf(ref: string): Promise<Omit<FileHere, 'rule'>> {
    const file = await ownFiles.read(ref);
    if (!file) throw new AgentError('FILE_GONE', 404);
    return file;
  }

  return {
    async view(ref) {
      const { path, name } = await fileOf(ref);
      const { workspace } = desk;
      // The separator keeps a neighbour out: "/home/ada/Lumivex2/a.html" doesn't lie in
      // "/home/ada/Lumivex".
      const isOwnPage = workspace && path.startsWith(workspace.folder + sep) && isHtmlName(name);
      if (isOwnPage) workspace.open(path);
      else await (isLeftAlone(name) ? desk.showInFolder(path) : desk.open(path));
    },
    async check(ref) {
      // The file is dropped: the caller learns only whether this fails with FILE_GONE.
      await fileOf(ref);
    },
    async reveal(ref) {
      await desk.showInFolder((await fileOf(ref)).path);
    },
    async appsFor(ref) {
      const { type, name } = await fileOf(ref);
      return isLeftAlone(name) ? [] : ((await desk.apps?.forType(type)) ?? []);
    },
    async openWith(ref, appId) {
      const { path, type, name } = await fileOf(ref);
      // A window names no program but one that was told to it.
      const known = isLeftAlone(name) ? [] : ((await desk.apps?.forType(type)) ?? []);
      // The apps are looked up anew for this file, whatever appsFor has told before. For a name
      // that is left alone the list is empty, so each id is refused.
      if (!known.some(({ id }) => id === appId)) throw new AgentError('NOT_ALLOWED', 403);
      await desk.apps!.open(path, appId);
    },
    async where(ref) {
      const file = await ownFiles.read(ref);
      return file && placeOf(file.path, desk.home);
    },
    async candidateFile(ref) {
      const file = await ownFiles.read(ref);
      return file && core.addressOf(file);
    },
  };
}

/** Its folder, as a person would say it: without the way to their home. */
export function placeOf(path: string, home: string): string {
  const folder = path.slice(0, path.lastIndexOf(sep));
  // With the home "/home/ada", "/home/ada/Papers/Lease.txt" gives "Papers". A file right in the
  // home gives "/home/ada" in full, as no separator follows.
  return folder.startsWith(home + sep) ? folder.slice(home.length + 1) : folder;
}
