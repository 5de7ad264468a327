// By which ways a system hands a file on, in the order in which they are offered.

export type ShareSurface = 'mac' | 'win' | 'linux' | 'browser' | 'phone';
export type ShareWay =
  'airdrop' | 'messages' | 'mail' | 'email' | 'copy' | 'share' | 'download' | 'link' | 'emailLink' | 'more';

type Caps = Readonly<Record<string, unknown>>;

/** Only what is surely there. */
export function shareWays(surface: string, caps: Caps): ShareWay[] {
  // Strict comparison: a capability that is missing, or given as 1 or "yes", counts as absent.
  const can = (name: string): boolean => caps[name] === true;
  // The order inside each row is the order of the result. On a Mac, emailLink stands in where mail
  // is absent: with link and mail both true the result has mail and link but no emailLink. Linux
  // does the same with emailAttach.
  const ways: Record<ShareSurface, [way: ShareWay, isThere: boolean][]> = {
    mac: [
      ['airdrop', can('airdrop')],
      ['messages', can('messages')],
      ['mail', can('mail')],
      ['copy', can('copyFile')],
      ['link', can('link')],
      ['emailLink', can('link') && !can('mail')],
      ['more', can('more')],
    ],
    win: [
      ['copy', can('copyFile')],
      ['link', can('link')],
      ['emailLink', can('link')],
    ],
    linux: [
      ['email', can('emailAttach')],
      ['copy', can('copyFile')],
      ['link', can('link')],
      ['emailLink', can('link') && !can('emailAttach')],
    ],
    browser: [
      ['share', can('webShareFiles')],
      ['download', can('download')],
      ['link', can('link')],
      ['emailLink', can('link')],
    ],
    phone: [
      ['share', can('phoneSheet') || can('webShareFiles')],
      ['link', can('link')],
    ],
  };
  // Looks at own keys, so a surface named "toString" finds no inherited function to filter. An
  // unlisted surface gives an empty list.
  const known = Object.hasOwn(ways, surface) ? ways[surface as ShareSurface] : [];
  return known.filter(([, isThere]) => isThere).map(([way]) => way);
}
