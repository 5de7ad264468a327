// The build of the web app that this page runs, known without asking anybody.
import { webBuildIn } from '#shared/shell/web-build.ts';

let own: string | null | undefined;

/** Null where the page comes from no build. What the page began with stays. */
export function loadedWebBuild(): string | null {
  own ??= [...document.scripts].map(({ src }) => webBuildIn(src)).find(Boolean) ?? null;
  return own;
}

/** For a page whose entry script doesn't tell: what the service served first. */
export function noteWebBuild(version: string): void {
  own = loadedWebBuild() ?? version;
}

/** As people read it. */
export function shortBuild(build: string | null): string | null {
  return build?.slice(0, 7) ?? null;
}

/** The service serves another one now. */
export function webReloadDue(loaded: string | null, served: string | null): boolean {
  return loaded !== null && served !== null && loaded !== served;
}
