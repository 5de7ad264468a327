// The bytes of whatever file a row of the demo stands for: one of the library's, one that is made of what the row says, or a text
// that says what it stands for.
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { mockCandidateBlob } from '../samples/candidate-blob.ts';
import { madePaper } from '../samples/made-paper.ts';
import type { DemoFile } from './deliver.ts';
import { kindOf } from './make-world.ts';
import type { World } from './world.ts';

export async function sampleBytes(
  world: World,
  { ref, name, kind = kindOf(name), snippet }: Pick<OfferCandidate, 'ref' | 'name' | 'kind' | 'snippet'>,
): Promise<DemoFile> {
  const [{ libraryFile }, { libraryBlob }] = await Promise.all([
    import('../library/sample-library.ts'),
    import('../library/library-file-body.ts'),
  ]);
  const known = libraryFile(ref.slice(ref.indexOf(':') + 1), world.t0);
  if (known?.name === name) {
    const { file, type } = await libraryBlob(known, world.t0);
    return { name, type, bytes: new Uint8Array(await file.arrayBuffer()) };
  }
  if (/\.(?:pdf|docx)$/.test(name)) {
    const { file, type } = await libraryBlob(madePaper({ ref, name, ...(snippet && { snippet }) }), world.t0);
    return { name, type, bytes: new Uint8Array(await file.arrayBuffer()) };
  }
  const made = await mockCandidateBlob({ name, kind });
  if (made) return { name, type: made.type, bytes: new Uint8Array(await made.arrayBuffer()) };
  const words = `${name}\n\nA sample. Nothing else is in it.`;
  return {
    name: `${name.replace(/\.\w+$/, '')}.txt`,
    type: 'text/plain',
    bytes: new TextEncoder().encode(words),
  };
}
