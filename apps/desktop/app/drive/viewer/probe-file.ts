// Asks for a file's size and type without reading it, and writes sizes for people.
import { byteSize, FULL_SIZE } from '#shared/files/byte-size.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { toBcp47 } from '../../core/words/locales.ts';
import { detectLocale } from '../../core/words/translate.ts';

export interface ProbeAnswer {
  sizeBytes: number | null;
  contentType: string | null;
  ok: boolean;
  /** 0 when no answer came. */
  status: number;
}

/** Never throws. */
export async function probeFile(path: string): Promise<ProbeAnswer> {
  try {
    const { headers, ok, status } = await fetch(`${apiBase()}/preview/${encodeMediaPath(path)}`, {
      method: 'HEAD',
      headers: credentialHeaders(),
      credentials: 'include',
    });
    const size = headers.get('x-file-size') || headers.get('content-length');
    const sizeBytes = size && Number.isFinite(Number(size)) ? Number(size) : null;
    return { sizeBytes, contentType: headers.get('content-type'), ok, status };
  } catch {
    return { sizeBytes: null, contentType: null, ok: false, status: 0 };
  }
}

export function formatBytes(count?: number | null): string {
  return byteSize(count, FULL_SIZE, toBcp47(detectLocale()));
}
