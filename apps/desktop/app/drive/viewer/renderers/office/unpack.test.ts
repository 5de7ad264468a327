/*
 * Feeds unpack archives made in memory, some with a falsified size, and checks which problem it
 * reports or which parts it returns.
 */
import { randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { problemOf } from '../../file-problem.ts';
import { archiveOf } from '../../test-files.ts';
import { unpack } from './unpack.ts';

/** An archive of one part whose list says another size. */
function claiming(
  name: string,
  size: number,
  content: string = randomBytes(500_000).toString('hex'),
): Uint8Array {
  const archive = Buffer.from(archiveOf({ [name]: content }));
  // The uncompressed size stands 24 bytes into an entry of the archive's central directory; with
  // one part, the last entry is the only one.
  archive.writeUInt32LE(size, archive.lastIndexOf('PK\x01\x02') + 24);
  return archive;
}

const SEALED = Buffer.concat([Buffer.from('d0cf11e0', 'hex'), Buffer.from('EncryptedPackage', 'utf16le')]);

test.each([
  ['nothing', new Uint8Array(), 'empty'],
  ['no archive', Buffer.from('Dear Ada, this is a letter and no archive.'), 'broken'],
  ['half an archive', archiveOf({ 'a.xml': '<a/>' }).subarray(0, 60), 'broken'],
  ['a file with a password', SEALED, 'locked'],
  ['too much markup', claiming('a.xml', 50e6), 'too-large'],
  ['too large a picture', claiming('a.png', 450e6), 'too-large'],
])('%s is refused', (_, bytes, problem) => {
  // The error is compared through problemOf because a broken archive fails with the reader's own
  // error, not with Unshowable.
  expect(() => unpack(bytes)).toThrow(expect.toSatisfy((error) => problemOf(error) === problem));
});

test('a part is no larger than it claims, and what is never shown stays packed', () => {
  expect(unpack(claiming('a.xml', 10, 'a'.repeat(100_000)))['a.xml']).toHaveLength(10);
  // 450 million bytes would exceed the limit, but a name that isn't shown counts as 0.
  expect(unpack(claiming('film.mp4', 450e6))).toEqual({});
});
