// What a delivery holds, told by its first bytes.
import type { StreamHeader } from '#shared/crypto/stream/frame-reader.ts';
import type { ArrivalHeader } from '../hosts/teammate-host.ts';

export function arrivalHeader(header: StreamHeader): ArrivalHeader {
  if ('file' in header) {
    const { kind = 'file', name, type } = header.file;
    return { kind, name, type, entries: [{ role: 'file', name, type }] };
  }
  const { kind, name, type, manifest } = header;
  const entries =
    kind === 'bundle' && manifest
      ? manifest.entries.map((entry) => ({ role: entry.role, name: entry.name, type: entry.type }))
      : [{ role: 'file', name, type }];
  return { kind, name, type, entries };
}
