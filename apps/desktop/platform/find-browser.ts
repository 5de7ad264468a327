// Finds the Chromium, Chrome or Edge of this computer. LX_BROWSER names another one.
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const COMMANDS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'microsoft-edge-stable',
];

const MAC_PROGRAMS = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
];

const WINDOWS_PROGRAMS = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
];

/** The path of a browser that can be driven, or null when this computer has none. */
export function findBrowser(
  env: NodeJS.ProcessEnv = process.env,
  system: string = process.platform,
): string | null {
  // A named program that can't be run gives null, with no search instead; an empty name counts as
  // none.
  const named = env.LX_BROWSER;
  if (named) return canRun(named) ? named : null;
  return candidates(env, system).find(canRun) ?? null;
}

function candidates(env: NodeJS.ProcessEnv, system: string): string[] {
  if (system === 'darwin') return MAC_PROGRAMS;
  if (system === 'win32') {
    // Unset variables are left out, because join throws on undefined.
    const folders = [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA].filter(
      (f) => f !== undefined,
    );
    return folders.flatMap((folder) => WINDOWS_PROGRAMS.map((program) => join(folder, program)));
  }
  // An empty entry would make join give a bare "chromium", looked up in the working folder.
  const folders = (env.PATH ?? '').split(delimiter).filter(Boolean);
  // The command is the outer step: PATH /a:/b gives /a/chromium, /b/chromium, then
  // /a/chromium-browser, so a Chromium in the last folder wins over a Chrome in the first.
  return COMMANDS.flatMap((command) => folders.map((folder) => join(folder, command)));
}

function canRun(path: string): boolean {
  try {
    // On Windows X_OK only tells whether the file is there.
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
