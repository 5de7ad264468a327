// The web build that comes with the program itself.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { MANIFEST_NAME, parseManifest, type WebBuildManifest } from './manifest.ts';

export interface SeedBuild {
  from: 'seed';
  manifest: WebBuildManifest;
  /** The folders of its files and of its statics. */
  dir: string;
  staticsDir: string;
}

/** Null without a seed folder that holds a manifest. It came with the program, so nobody has to have signed it. */
export async function readSeed(seedDir: string | null, staticsDir: string | null): Promise<SeedBuild | null> {
  if (!seedDir) return null;
  const text = await readFile(join(seedDir, MANIFEST_NAME), 'utf8').catch(() => '');
  const manifest = parseManifest(text);
  return (
    manifest && { from: 'seed', manifest, dir: seedDir, staticsDir: staticsDir ?? join(seedDir, 'static') }
  );
}
