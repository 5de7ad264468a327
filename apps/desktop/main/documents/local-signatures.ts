// The records of signed lines: who signed what, and when. They lie by their ids in the workspace, so a page that moves keeps
// them.
import { randomBytes } from 'node:crypto';
import { mkdir, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import {
  parseSignatureBody,
  type SignatureRecord,
  type SignatureRoutes,
} from '#shared/page/signature-request.ts';
import { codeOf, writeNew } from '../files/atomic-write.ts';
import { failure, json, notFound } from '../local-api/answers.ts';
import type { RouteTable, TableFor } from '../local-api/api-call.ts';
import type { LocalStore } from '../workspace/local-store.ts';

/**
 * Fits the ids made below: 12 random bytes are 24 hex digits. As the id becomes part of a file
 * name, this also keeps dots and slashes out of the path.
 */
const RECORD_ID = /^sig_[a-f\d]{24}$/;

/** Of the person who signs. */
export function signatureRoutes(
  store: LocalStore,
  signerOf: (call: { fromDevice: boolean }) => string,
): TableFor<SignatureRoutes> & RouteTable {
  const pathOf = (id: string) => store.appPath('signatures', `${id}.json`);
  return {
    async 'POST /signatures'(call) {
      const body = call.json();
      const request = parseSignatureBody(body);
      if (!request.ok) return failure(400, request.error);
      // The page has to be there as a file at the time of signing; otherwise nothing is written.
      const rel = store.relOf(body.pagePath);
      if ((await store.stat(rel))?.type !== 'file') return notFound();
      // The id, the time and the signer come after the spread, so nothing in the request can take
      // their place.
      const record: SignatureRecord = {
        ...request.value,
        id: `sig_${randomBytes(12).toString('hex')}`,
        signedAt: new Date().toISOString(),
        signer: signerOf(call),
      };
      const path = await pathOf(record.id);
      // The folder may not be there before the first signature; with `recursive`, one that exists
      // is no error.
      await mkdir(dirname(path), { recursive: true });
      // The record is only answered with 201 once it has been written.
      if (!(await writeNew(path, JSON.stringify(record))))
        return failure(409, 'the signature could not be kept');
      return json(201, record);
    },
    async 'GET /signatures/*'(_, id) {
      if (!RECORD_ID.test(id)) return notFound();
      try {
        return json(200, JSON.parse(await readFile(await pathOf(id), 'utf8')));
      } catch (error) {
        // Only a missing file is a 404. A record that can't be read or parsed throws on to the
        // caller.
        if (codeOf(error) === 'ENOENT') return notFound();
        throw error;
      }
    },
  };
}
