/*
 * Uploads a small text file through the route and checks that a request naming it a thousand times
 * gets its words once.
 */
import { expect, test } from 'vitest';
import { PEOPLE, type Person } from '../accounts/people.ts';
import type { PersonsCall, World } from '../serving/area.ts';
import { materialRoutes, materialsFor } from './materials.ts';

test('what a request gives along is read once, however often it is named', async () => {
  const [ada] = PEOPLE as [Person];
  // Materials are kept for each world object, so the upload and the reading must share this one.
  const world = { workspaces: [{ id: 'w', slug: 'ada', roles: { [ada.id]: 'OWNER' } }] } as unknown as World;
  const piece = { wsSlug: 'ada', uploadId: 'u', name: 'plan.txt', mimeType: 'text/plain', chunkIndex: 0 };
  // With one chunk in total, a single call completes the upload and brings the materialId.
  const sent = { ...piece, totalChunks: 1, content: Buffer.from('Nine tents').toString('base64') };
  const call = { person: ada, json: async () => sent } as unknown as PersonsCall;
  const made = await materialRoutes(world)['POST /materials/upload'].answer(call);
  const { materialId } = made as { materialId: string };
  expect(materialsFor(world, ada, Array(1000).fill(materialId))).toEqual([
    { name: 'plan.txt', words: 'Nine tents' },
  ]);
});
