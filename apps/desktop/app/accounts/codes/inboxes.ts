// Where people read their mail on the web, as far as their address tells.

export interface Inbox {
  name: string;
  href: string;
}

export function inboxFor(email: string): Inbox | null {
  const domain = (email.split('@')[1] ?? '').trim().toLowerCase();
  const known = INBOXES.find(({ domains }) => domains.test(domain));
  return known ? { name: known.name, href: known.href } : null;
}

const INBOXES: readonly (Inbox & { domains: RegExp })[] = [
  { name: 'Gmail', href: 'https://mail.google.com/mail/u/0/#inbox', domains: /^(?:gmail|googlemail)\.com$/ },
  {
    name: 'Outlook',
    href: 'https://outlook.live.com/mail/0/inbox',
    domains: /^(?:outlook|hotmail|live|msn)\.[a-z.]+$/,
  },
  { name: 'Yahoo Mail', href: 'https://mail.yahoo.com/', domains: /^(?:yahoo|ymail)\.[a-z.]+$/ },
  { name: 'iCloud Mail', href: 'https://www.icloud.com/mail/', domains: /^(?:icloud|me|mac)\.com$/ },
  { name: 'Proton Mail', href: 'https://mail.proton.me/', domains: /^(?:proton\.me|protonmail\.com)$/ },
];
