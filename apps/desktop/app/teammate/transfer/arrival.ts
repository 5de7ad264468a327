// What a delivery holds, told by its first bytes.
import type { StreamHeader } from '#shared/crypto/stream/frame-reader.ts';
import { sanitizeFileName } from '#shared/crypto/stream/safe-file-name.ts';
import type { ArrivalHeader } from '../hosts/teammate-host.ts';

/** The files have the names that they will be saved under. */
export function arrivalHeader(header: StreamHeader): ArrivalHeader {
  if ('file' in header) {
    const { kind = 'file', name, type } = header.file;
    return ofOne(kind, name, type);
  }
  const { kind, name, type, manifest } = header;
  if (kind !== 'bundle' || !manifest) return ofOne(kind, name, type);
  const entries = manifest.entries.map((entry) => ({
    role: entry.role,
    name: nameOf(entry.name),
    type: entry.type,
  }));
  return { kind, name: nameOf(name), type, entries };
}

function ofOne(kind: ArrivalHeader['kind'], sent: string, type: string): ArrivalHeader {
  const name = nameOf(sent);
  return { kind, name, type, entries: [{ role: 'file', name, type }] };
}

/** An answer has none. */
function nameOf(sent: string): string {
  return sent && sanitizeFileName(sent);
}
