import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import { contains } from '#shared/teammate/rules/rule-path.ts';
import { isShared } from '#shared/teammate/rules/rule-tests.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';

/** A window names no path but one that was suggested to it: the person picks any other. */
export function folderVerbs(core: AgentCore): MineAnswers<'folders' | 'suggestions' | 'add' | 'remove'> {
  const { desk, ownFiles } = core;
  /** What others can ask for is searched anyway. */
  const isSearched = (path: string) =>
    core.folders.list().some((rule) => isShared(rule) && contains(rule.path, path));
  return {
    folders: () => [...ownFiles.folders.list()],
    async suggestions(options) {
      const found = await ownFiles.folders.suggestions({ whole: Object(options).whole === true });
      return found.filter(({ path }) => !isSearched(path));
    },
    async add(path) {
      if (path === undefined) {
        const picked = await desk.pickFolder('Search a folder');
        return picked ? ownFiles.folders.add(picked) : null;
      }
      // Another window, or another list of this one, may have been quicker.
      const known = ownFiles.folders.list().find((folder) => folder.path === path);
      if (known) return known;
      const suggested = await ownFiles.folders.suggestions({ whole: true });
      if (!suggested.some((one) => one.path === path)) throw new AgentError('ROOT_NOT_ALLOWED', 422);
      return ownFiles.folders.add(path);
    },
    remove: (path) => ownFiles.folders.remove(path),
  };
}
