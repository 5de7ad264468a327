// Makes workspaces.
import { fold } from '#shared/text/fold.ts';
import { type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { freeId, openWorkspace, summaryFor } from './sample-workspaces.ts';

const ADDRESS = /^[a-z\d][a-z\d-]{0,39}$/;

export function newWorkspaceRoutes({ workspaces, places }: World): Routes {
  const isTaken = (slug: string): boolean => workspaces.some((one) => one.slug === slug);

  return {
    'POST /workspaces': signedIn(async ({ person, json }) => {
      const wish = await json();
      const name = typeof wish.name === 'string' ? wish.name.trim() : '';
      if (!name) return refusal(400, 'A workspace needs a name');
      const slug = wish.slug === undefined ? freeAddress(name, isTaken) : String(wish.slug);
      if (!ADDRESS.test(slug) || isTaken(slug)) return refusal(409, 'This address is not available');
      const workspace = await openWorkspace(places, {
        ...{ id: freeId(places, slug), slug, name, kind: 'STANDARD' },
        roles: { [person.id]: 'OWNER' },
      });
      workspaces.push(workspace);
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
