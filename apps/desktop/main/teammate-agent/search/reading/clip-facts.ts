// How long a video or a recording is, when it was made and with what. Only its headers are read, however large it is.
import { ALL_FORMATS, FilePathSource, Input } from 'mediabunny';
import { deviceOf, type PictureFacts } from './picture-facts.ts';

export interface ClipFacts extends PictureFacts {
  /** In seconds. */
  durS?: number;
}

export async function clipFacts(path: string): Promise<ClipFacts> {
  const input = new Input({ source: new FilePathSource(path), formats: ALL_FORMATS });
  try {
    const durS = (await input.getDurationFromMetadata()) ?? (await input.computeDuration());
    const { date, raw = {} } = await input.getMetadataTags().catch(() => ({ date: undefined, raw: undefined }));
    const made = Object.entries(raw).flatMap(([name, value]) =>
      /make|model/i.test(name) && typeof value === 'string' ? value : [],
    );
    const device = deviceOf(made.join(' '));
    // Photos have the time of the clock on the wall, too.
    const takenMs = date && date.getTime() - date.getTimezoneOffset() * 60_000;
    return {
      ...(Number.isFinite(durS) && { durS: Math.round(durS) }),
      ...(Number.isFinite(takenMs) && { takenMs: takenMs! }),
      ...(device && { device }),
    };
  } catch {
    // No clip, or one of a kind that nobody here reads.
    return {};
  } finally {
    input.dispose();
  }
}
