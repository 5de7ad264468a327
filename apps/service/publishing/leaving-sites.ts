// What goes off the web with a move: whoever moves it is told.
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { json } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { sitesOf } from './published-sites.ts';

/** `move` is the route of all moves within the workspace. */
export function tellingOffWeb(workspace: Workspace, move: RouteTable[string]): RouteTable[string] {
  const { store } = workspace;
  return async (call, rest) => {
    const from = store.relOf(call.json().sourcePath);
    const seen = sitesOf(workspace)
      .pages()
      .filter((page) => isInside(page, from));
    const answer = await move(call, rest);
    if (seen.length === 0 || answer?.status !== 200) return answer;
    const said = JSON.parse(String(answer.body));
    const now = new Set(sitesOf(workspace).pages());
    const isStillOn = (page: string) => now.has(afterMove(page, from, store.relOf(said.newPath)));
    return seen.every(isStillOn) ? answer : json(200, { ...said, offWeb: true });
  };
}
