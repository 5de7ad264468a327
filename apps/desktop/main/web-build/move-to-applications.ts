// On a Mac, a program that is started from the disk image that it came in can't keep itself up to date. It offers to
// move into the Applications folder.
import { mainString } from '../words.ts';

export interface MoveOffer {
  platform: string;
  packaged: boolean;
  /** The path of the running program. */
  executable: string;
  locale: string;
  inApplications: () => boolean;
  /** Answers the number of the chosen button. */
  ask: (question: { message: string; detail: string; buttons: string[] }) => Promise<number>;
  /** Moves the app's bundle, and answers whether that worked. */
  move: (bundle: string) => Promise<boolean>;
  log: (line: string) => void;
}

/** Answers whether the app was moved. */
export async function offerMoveToApplications(offer: MoveOffer): Promise<boolean> {
  const { platform, packaged, executable, log } = offer;
  if (platform !== 'darwin' || !packaged || !runsFromInstaller(executable)) return false;
  const say = (key: string) => mainString(offer.locale, `desktop.moveToApps.${key}`);
  try {
    if (offer.inApplications()) return false;
    const buttons = [say('move'), say('later')];
    if ((await offer.ask({ message: say('title'), detail: say('detail'), buttons })) !== 0) {
      log('[move-to-apps] declined');
      return false;
    }
    const moved = await offer.move(bundleOf(executable));
    log(`[move-to-apps] moved=${moved}`);
    return moved;
  } catch (error) {
    log(`[move-to-apps] failed: ${String((error as Error)?.message ?? error).slice(0, 80)}`);
    return false;
  }
}

/** Disk images show up below /Volumes; macOS runs what was just downloaded from a random read-only place. */
export function runsFromInstaller(executable: string): boolean {
  return executable.startsWith('/Volumes/') || executable.includes('/AppTranslocation/');
}

/** The folder "Name.app" that holds the program. */
export function bundleOf(executable: string): string {
  return /^.*?\.app(?=\/|$)/.exec(executable)?.[0] ?? executable;
}
