// The sample photos at the size of a list's pictures. One file holds them all, and comes with the first that is shown.
import { assets } from '../samples/assets.ts';

interface Manifest {
  photos: Record<string, { start: number; length: number }>;
}

let loading: Promise<Map<string, string>> | undefined;

/** By the file name of the large one. Undefined for what isn't a photo, and where none can be had. */
export async function smallPhoto(name: string): Promise<string | undefined> {
  loading ??= load();
  try {
    return (await loading).get(name);
  } catch {
    // The large ones are still there; the next call tries again.
    loading = undefined;
  }
}

/** They stay as long as the page: their addresses can be asked for again at any time. */
async function load(): Promise<Map<string, string>> {
  const [manifest, all] = await Promise.all([asset('manifest.json'), asset('sample-photos.bin')]);
  const { photos } = (await manifest.json()) as Manifest;
  const bytes = await all.blob();
  return new Map(
    Object.entries(photos).map(([name, { start, length }]) => [
      name,
      URL.createObjectURL(bytes.slice(start, start + length, 'image/webp')),
    ]),
  );
}

async function asset(name: string): Promise<Response> {
  const answer = await fetch(assets[name]!);
  if (!answer.ok) throw new Error(`the sample file ${name} can't be loaded (${answer.status})`);
  return answer;
}
