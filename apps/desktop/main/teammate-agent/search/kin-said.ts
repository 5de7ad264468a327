// "My dad's passport": the one person of the family of whom a text speaks.
import { personTokens } from '#shared/asks/documents/holders/person-tokens.ts';
import { readKin } from '#shared/asks/reader/people/kin.ts';

export interface KinSaid {
  role: string;
  /** The text without them, and without whose they are: "my". */
  before: string;
  after: string;
}

/** They are several people. */
const MANY: ReadonlySet<string> = new Set(['parents', 'grandparents', 'family', 'child']);
const OWNER = /(?:^|(?<=\s))(?:my|our|mi|mis|mon|ma|mes|mein\p{L}*|minha|meu|mio|mia|mijn)\s+$/iu;

export function kinSaid(typed: string): KinSaid | null {
  const text = typed.normalize('NFC');
  const [kin, ...others] = readKin(text);
  if (!kin || others.length > 0 || MANY.has(kin.role)) return null;
  return {
    role: kin.role,
    before: text.slice(0, kin.start).replace(OWNER, ''),
    after: text.slice(kin.end),
  };
}

/** The role that a name can be learned for: nobody's father is they themself. */
export function roleFor(text: string, name: string, own: string): string | null {
  const words = personTokens(name)?.join(' ');
  return words && words !== personTokens(own)?.join(' ') ? (kinSaid(text)?.role ?? null) : null;
}
