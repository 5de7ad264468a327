// What a guest has written to support and not sent goes on as the account's that they have logged in to. Words that the account
// has there already stay above it.
import { idbStore } from '../../../core/asks/idb-store.ts';
import {
  TICKET_FILES_DATABASE,
  TICKET_WORDS_KEY,
  ticketDraftsOf,
} from '../../../core/session/kept-of-person.ts';

type Words = Partial<Record<'category' | 'subject' | 'text', string>> & { hasFiles?: boolean };

/** Never fails: what can't be passed on stays where it is. */
export async function passTicketDrafts(guest: string, account: string): Promise<void> {
  const nameOf = (key: string) => key.slice(`${TICKET_WORDS_KEY}${guest}:`.length);
  await Promise.allSettled(ticketDraftsOf(guest).map((key) => passDraft(key, `${account}:${nameOf(key)}`)));
}

async function passDraft(from: string, draft: string): Promise<void> {
  const to = TICKET_WORDS_KEY + draft;
  const [there, words] = [wordsAt(to), wordsAt(from)];
  localStorage.setItem(to, JSON.stringify(joined(there, words)));
  if (words.hasFiles) {
    const files = idbStore(TICKET_FILES_DATABASE);
    const name = from.slice(TICKET_WORDS_KEY.length);
    const theirs = ((await files.get(name)) ?? []) as string[];
    await files.update(draft, (kept) => [...((kept ?? []) as string[]), ...theirs]);
    await files.delete(name);
  }
  localStorage.removeItem(from);
}

/** Whether support may look into the account is asked anew: it is another one. */
function joined(there: Words, { category, subject, text, hasFiles }: Words): Words {
  const texts = [there.text, there.subject && subject, text];
  return {
    category: there.category || category,
    subject: there.subject || subject,
    text: texts.filter(Boolean).join('\n\n'),
    hasFiles: Boolean(there.hasFiles || hasFiles),
  };
}

function wordsAt(key: string): Words {
  try {
    return JSON.parse(localStorage.getItem(key) ?? '{}') as Words;
  } catch {
    return {};
  }
}
