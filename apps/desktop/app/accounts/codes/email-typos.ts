// Offers the address that somebody probably meant: "ada@gmial.com" is "ada@gmail.com". A domain that exists, or that is
// more than one slip away from a popular one, is left as it is.

/** Null when the address looks right, or isn't one. */
export function suggestEmailCorrection(typed: string): string | null {
  const address = typed.trim();
  const at = address.lastIndexOf('@');
  if (at < 1 || at === address.length - 1) return null;
  const name = address.slice(0, at);
  if (/\s/.test(name)) return null;
  const domain = address.slice(at + 1).toLowerCase();
  const known = DOMAIN_TYPOS.get(domain);
  if (known && known !== domain) return `${name}@${known}`;
  if (KNOWN_GOOD_DOMAINS.has(domain) || !/.\..*$/.test(domain)) return null;
  if (domain.length - domain.lastIndexOf('.') < 3) return null;
  const meant = nearestPopular(domain);
  return meant && `${name}@${meant}`;
}

/**
 * How many slips lie between two texts: a letter too many, one too few, a wrong one, or two that changed places. No part
 * is counted twice, so "ca" and "abc" are three slips apart.
 */
export function osaDistance(from: string, to: string): number {
  const rows: number[][] = [Array.from({ length: to.length + 1 }, (_, column) => column)];
  for (let i = 1; i <= from.length; i++) {
    const row = [i];
    for (let j = 1; j <= to.length; j++) {
      const change = rows[i - 1]![j - 1]! + (from[i - 1] === to[j - 1] ? 0 : 1);
      row[j] = Math.min(rows[i - 1]![j]! + 1, row[j - 1]! + 1, change);
      const isSwap = i > 1 && j > 1 && from[i - 1] === to[j - 2] && from[i - 2] === to[j - 1];
      if (isSwap) row[j] = Math.min(row[j]!, rows[i - 2]![j - 2]! + 1);
    }
    rows.push(row);
  }
  return rows[from.length]![to.length]!;
}

function nearestPopular(domain: string): string | null {
  let nearest: string | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const candidate of POPULAR_DOMAINS) {
    const distance = osaDistance(domain, candidate);
    if (distance < least) [nearest, least] = [candidate, distance];
  }
  return least === 1 ? nearest : null;
}

/** Of two that are as near, the first is meant. Short ones are missing: a firm's own domain is too often one letter away. */
const POPULAR_DOMAINS = `
  gmail.com yahoo.com hotmail.com outlook.com icloud.com protonmail.com googlemail.com yahoo.co.uk hotmail.co.uk
  comcast.net verizon.net sbcglobal.net bellsouth.net btinternet.com rocketmail.com rediffmail.com fastmail.com
  t-online.de freenet.de hotmail.fr wanadoo.fr laposte.net libero.it yandex.com uol.com.br
`
  .trim()
  .split(/\s+/);

/** Real ones that are one slip away from a popular one, and short ones. */
const KNOWN_GOOD_DOMAINS = new Set(
  `ymail.com mail.com email.com gmx.net gmx.com gmx.de gmx.at gmx.ch hmail.com zmail.com hotmail.gr yahoo.gr hotmail.fi bol.com.br aol.com.br uol.com.ar cloud.com
   outlook.co.id yandex.co me.com mac.com aol.com live.com msn.com web.de qq.com mail.ru`.split(/\s+/),
);

const DOMAIN_TYPOS = new Map(
  Object.entries({
    'gmail.com': `gmail gmailcom gmial.com gmal.com gmai.com gamil.com gnail.com gmil.com gmaill.com gmail.co
      gmail.con gmail.cm gmail.om gmail.cmo gmail.comm gmali.com`,
    'yahoo.com': 'yahoo yahoocom yaho.com yahooo.com yhaoo.com yahoo.co yahoo.con yahoo.cm',
    'hotmail.com':
      'hotmail hotmailcom hotmial.com hotmal.com hotmai.com hotmil.com hotnail.com hotmail.co hotmail.con',
    'outlook.com': 'outlook outlookcom outlok.com outloook.com outlook.co outlook.con',
    'icloud.com': 'icloud iclod.com icoud.com icloud.co icloud.con',
    'live.com': 'live.con',
    'aol.com': 'aol.con',
  }).flatMap(([meant, typos]) => typos.split(/\s+/).map((typo) => [typo, meant] as const)),
);
