// Several files that came in one delivery, listed as their stream lists them.
import type { EntryRecord, ManifestEntry } from '#shared/crypto/stream/format.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';

export interface BundleManifest {
  kind: 'bundle';
  entries: (ManifestEntry & EntryRecord)[];
}

/** Null for a single file. */
export function bundleManifestOf({
  manifest,
  entries = [],
}: Pick<ReceivedFile, 'entries'> & { manifest?: BundleManifest }): BundleManifest | null {
  if (manifest?.kind === 'bundle' && manifest.entries.length > 1) return manifest;
  if (entries.length < 2) return null;
  return {
    kind: 'bundle',
    entries: entries.map(({ role, name, type, sizeBytes }) => ({
      role: typeof role === 'string' ? role : '',
      name,
      type,
      size: sizeBytes,
      sha256: '',
    })),
  };
}
