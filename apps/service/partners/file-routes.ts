// Sending papers, pictures and films, and reading them. To everybody but those whom a file concerns it isn't there.
import type { PartnerFileRoutes } from '#shared/service/partners/stored-files.ts';
import { staff } from '../admin/staff-route.ts';
import type { RoutesFor } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { partner } from './partner-route.ts';
import { ALL_KINDS, PAPERS, PICTURES, type StoredFiles } from './stored-files.ts';

/** What is taken as what. */
const TYPES = { id: [...PAPERS, 'image/webp'], qr: PICTURES, video: ALL_KINDS, screenshot: ALL_KINDS };

/**
 * The routes choose who may ask and which types are taken; `files` does the storing, the check of
 * rights and the answer. An affiliate's licence has to be one of `PAPERS`, so a film is refused
 * there.
 */
export function fileRoutes(files: StoredFiles): RoutesFor<PartnerFileRoutes> {
  return {
    'POST /affiliate/upload-license': partner(async ({ person, json }) =>
      files.take(person, await json(), PAPERS),
    ),
    'POST /contractor/upload': partner(async ({ person, json }) => {
      const given = await json();
      // Comparing with the table's own entries means that a missing kind, or one like
      // `constructor`, finds no types and gets 400.
      const types = Object.entries(TYPES).find(([kind]) => kind === given.kind)?.[1];
      return types ? files.take(person, given, types) : refusal(400, 'Say what the file is for');
    }),
    'GET /contractor/files/:file': partner(({ person, param, request }) => {
      const file = files.find(param('file'));
      // A file that the person may not read looks just like one that doesn't exist.
      return file && files.mayRead(person, file) ? files.answer(file, request) : nowhere();
    }),
    'GET /sys-admin/contractors/files/:file': staff('admin', ({ param, request }) => {
      // No `mayRead` here: the route itself is limited to admins.
      const file = files.find(param('file'));
      return file ? files.answer(file, request) : nowhere();
    }),
  };
}

function nowhere(): Response {
  return refusal(404, 'There is no such file');
}
