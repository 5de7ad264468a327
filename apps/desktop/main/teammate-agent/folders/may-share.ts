// Which folders are never shared, whoever asks for it: they hold more than anybody means to give, or the computer's own
// keys.

import type { FolderRefusal } from '#shared/teammate/records/folder-rule.ts';
import { contains, normalizeRulePath } from '#shared/teammate/rules/rule-path.ts';

export interface Places {
  home: string;
  /** Where the agent itself keeps things. */
  own: string;
}

const SYSTEM =
  /^(?:\/(?:bin|boot|dev|etc|lib|lib32|lib64|libx32|lost\+found|opt|proc|run(?!\/media\/[^/]+\/.)|sbin|snap|srv|sys|usr|var(?!\/folders)|applications|library|system|cores|private\/(?:etc|var(?!\/folders)))|[a-z]:\/(?:windows|program files(?: \(x86\))?|programdata|\$recycle\.bin|system volume information))(?:\/|$)/;
/** Below the home folder. */
const PROGRAMS = /^(?:library|appdata|applications)(?:\/|$)/;
const KEYS =
  /(?:^|\/)(?:\.ssh|\.gnupg|\.aws|\.azure|\.kube|\.docker|\.password-store|\.mozilla|\.thunderbird|\.config\/(?:google-chrome|chromium|brave[^/]*|microsoft-edge|vivaldi|opera|gcloud|1password|bitwarden|keepassxc)|\.local\/share\/(?:keyrings|kwalletd)|library\/(?:keychains|application support\/(?:google\/chrome|firefox|microsoft edge|bravesoftware|1password|bitwarden|keepassxc))|appdata\/(?:local|roaming)\/(?:google\/chrome|mozilla|microsoft\/(?:edge|credentials|protect|vault)|bravesoftware|1password|bitwarden|keepassxc)|keychains|1password|bitwarden|keepass(?:xc)?)(?:\/|$)/;

/** Null for a folder that may be shared. Its real path has to be asked, too. */
export function whyNotShared(path: string, { home, own }: Places): FolderRefusal | null {
  const folder = formOf(path);
  const homeFolder = formOf(home);
  if (KEYS.test(folder)) return 'CREDENTIAL_FOLDER';
  if (/^(?:\/|\/\/[^/]*|[a-z]:\/)$/.test(folder) || contains(folder, homeFolder)) return 'TOO_BROAD';
  if (contains(homeFolder, folder)) {
    const inHome = folder.slice(homeFolder.length).replace(/^\//, '');
    if (PROGRAMS.test(inHome)) return 'BLOCKED_ROOT';
    // Hidden folders hold what programs keep, and no file in them is found.
    if (/(?:^|\/)\./.test(inHome)) return 'ROOT_NOT_ALLOWED';
  } else if (SYSTEM.test(folder)) return 'BLOCKED_ROOT';
  const ownFolder = formOf(own);
  return contains(folder, ownFolder) || contains(ownFolder, folder) ? 'ROOT_NOT_ALLOWED' : null;
}

/** Only to look at: systems differ in whether case counts. */
function formOf(path: string): string {
  return normalizeRulePath(path).toLowerCase();
}
