// Asks for a file's size and type without reading it, and writes sizes for people.
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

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
  if (typeof count !== 'number' || !Number.isFinite(count)) return '—';
  if (count < 1024) return `${count} B`;
  let value = count / 1024;
  let unit = 0;
  while (value >= 1024 && unit < UNITS.length - 1) {
    value /= 1024;
    unit++;
  }
  const isRound = value >= 10 || Number.isInteger(value);
  return `${isRound ? Math.round(value) : value.toFixed(1)} ${UNITS[unit]}`;
}

const UNITS = ['KB', 'MB', 'GB', 'TB'];
