// Makes workspaces. Those that people made are kept in a list, so that they outlive the service's restart.
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fold } from '#shared/text/fold.ts';
import type { Person } from '../accounts/people.ts';
import { refusal } from '../accounts/refusal.ts';
import { openWorkspace, summaryFor, type Workspace } from './sample-workspaces.ts';

type Made = Omit<Workspace, 'id' | 'store'>;

const ADDRESS = /^[a-z\d][a-z\d-]{0,39}$/;

/** Adds those made earlier to `workspaces`, whose folders lie in `places`. The route answers null for any other request. */
export async function newWorkspaceRoute(workspaces: Workspace[], places: string) {
  const list = join(places, '.made.json');
  const made: Made[] = await readFile(list, 'utf8').then(JSON.parse, () => []);
  for (const facts of made) workspaces.push(await openWorkspace(places, facts));
  const isTaken = (slug: string): boolean => [...workspaces, ...made].some((one) => one.slug === slug);

  return async (route: string, request: Request, person: Person): Promise<Response | null> => {
    if (route !== 'POST /workspaces') return null;
    const wish = ((await request.json().catch(() => null)) ?? {}) as { name?: unknown; slug?: unknown };
    const name = typeof wish.name === 'string' ? wish.name.trim() : '';
    if (!name) return refusal(400, 'A workspace needs a name');
    const slug = wish.slug === undefined ? freeAddress(name, isTaken) : String(wish.slug);
    if (!ADDRESS.test(slug) || isTaken(slug)) return refusal(409, 'This address is not available');
    const facts: Made = { slug, name, kind: 'STANDARD', roles: { [person.id]: 'OWNER' } };
    made.push(facts);
    const workspace = await openWorkspace(places, facts);
    workspaces.push(workspace);
    await writeFile(list, JSON.stringify(made, null, 2));
    return Response.json(summaryFor(person, workspace), { status: 201 });
  };
}

function freeAddress(name: string, isTaken: (slug: string) => boolean): string {
  const plain = (fold(name).match(/[a-z\d]+/g) ?? ['workspace']).join('-').slice(0, 32);
  let slug = plain;
  for (let number = 2; isTaken(slug); number++) slug = `${plain}-${number}`;
  return slug;
}
