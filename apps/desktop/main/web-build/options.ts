// Where web builds come from and which ones this program takes.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { DesktopHost } from '../../platform/host.ts';
import { MANIFEST_NAME, type ReleaseChannel } from './manifest.ts';

export interface LocalWebBuildOptions {
  channel: ReleaseChannel;
  /** Where the deploy is; null when nothing is to be fetched. */
  origin: string | null;
  seedDir: string | null;
  seedStaticsDir: string | null;
  allowUnsigned: boolean;
  /** The release key, base64. */
  publicKey: string | null;
  /** The bridge script that the local view runs with. */
  bridge: string;
}

/** In development only what the environment names is used, so that a changed source shows at the next start. */
export function localWebBuildOptions(
  app: DesktopHost['app'],
  webOrigin: string,
  env: NodeJS.ProcessEnv = process.env,
): LocalWebBuildOptions {
  const common = {
    channel: releaseChannel(app),
    publicKey: env.LX_RELEASE_KEY || null,
    bridge: join(app.resources, 'bridges', 'local-view.js'),
  };
  if (app.packaged) {
    return {
      ...common,
      origin: withoutSlashes(webOrigin),
      seedDir: join(app.resources, 'web-seed'),
      seedStaticsDir: null,
      allowUnsigned: false,
    };
  }
  const seed = env.LX_WEB_SEED;
  return {
    ...common,
    origin: withoutSlashes(env.LX_WEB_BUILD_ORIGIN ?? '') || null,
    seedDir: seed && existsSync(join(seed, MANIFEST_NAME)) ? seed : null,
    seedStaticsDir: env.LX_WEB_SEED_STATICS || join(app.resources, 'static'),
    allowUnsigned: env.LX_WEB_UNSIGNED_OK === '1',
  };
}

/** A version such as "1.4.0-beta.2" is for trying out. */
export function releaseChannel({ packaged, version }: DesktopHost['app']): ReleaseChannel {
  if (!packaged) return 'development';
  return version.includes('-') ? 'staging' : 'production';
}

function withoutSlashes(origin: string): string {
  return origin.replace(/\/+$/, '');
}
