// Makes workspaces. Those that people made are kept in a list, so that they outlive the service's restart.
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fold } from '#shared/text/fold.ts';
import { type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { openWorkspace, summaryFor, type WorkspaceFacts } from './sample-workspaces.ts';

const ADDRESS = /^[a-z\d][a-z\d-]{0,39}$/;

/** Adds those made earlier to `workspaces`. */
export async function newWorkspaceRoutes({ workspaces, places }: World): Promise<Routes> {
  const list = join(places, '.made.json');
  const made: WorkspaceFacts[] = await readFile(list, 'utf8').then(JSON.parse, () => []);
  for (const facts of made) workspaces.push(await openWorkspace(places, facts));
  const isTaken = (slug: string): boolean => [...workspaces, ...made].some((one) => one.slug === slug);

  return {
    'POST /workspaces': signedIn(async ({ person, json }) => {
      const wish = await json();
      const name = typeof wish.name === 'string' ? wish.name.trim() : '';
      if (!name) return refusal(400, 'A workspace needs a name');
      const slug = wish.slug === undefined ? freeAddress(name, isTaken) : String(wish.slug);
      if (!ADDRESS.test(slug) || isTaken(slug)) return refusal(409, 'This address is not available');
      const facts: WorkspaceFacts = { slug, name, kind: 'STANDARD', roles: { [person.id]: 'OWNER' } };
      made.push(facts);
      const workspace = await openWorkspace(places, facts);
      workspaces.push(workspace);
      await writeFile(list, JSON.stringify(made, null, 2));
      return Response.json(summaryFor(person, workspace), { status: 201 });
    }),
  };
}

function freeAddress(name: string, isTaken: (slug: string) => boolean): string {
  const plain = (fold(name).match(/[a-z\d]+/g) ?? ['workspace']).join('-').slice(0, 32);
  let slug = plain;
  for (let number = 2; isTaken(slug); number++) slug = `${plain}-${number}`;
  return slug;
}
