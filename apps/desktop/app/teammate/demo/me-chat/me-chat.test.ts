/*
 * Puts questions to the demo's chat and compares the kind, value and first file of each answer, on
 * a clock that stands still. The later tests ask one chat several times, since a follow-up depends
 * on what the questions before it left in memory.
 */
import { expect, test } from 'vitest';
import { mockMeChat } from './me-chat.ts';

/**
 * The sample dates count back from here, so another moment would change names such as "Statement
 * November 2026.pdf" in the table below.
 */
const NOW = Date.parse('2026-12-28T12:00:00Z');

function chat(reading: string | null = null) {
  const param = (name: string) => (name === 'mockMineReading' ? reading : null);
  return mockMeChat({ t0: NOW, now: () => NOW, param, wait: async () => {} });
}

test.each([
  ['what is my passport number', 'value', 'L48271596', 'Passport Ada Lindqvist.pdf'],
  ['what is my IBAN', 'value', 'DE49 2006 9999 0088 1204 73', 'Statement November 2026.pdf'],
  ['what is my customer number for electricity', 'value', '300 552 981', 'Electricity bill November 2026.pdf'],
  ['what was the total of the sofa', 'value', '€1,349.00', 'Order Nord Sofa.pdf'],
  ['policy number of the household insurance', 'value', 'HM-7740-1926', 'Household insurance policy.pdf'],
  ["what is Marta Petersen's phone number", 'value', '040 66969 214', 'Contacts Spring fair.csv'],
  ['what is my account number', 'value', '0088120473', 'Statement November 2026.pdf'],
  ['my booking number for the cabin', 'value', 'RB-7K2M4', 'Booking cabin Lofoten.pdf'],
  ['how much was the electricity', 'value', '€61.12', 'Electricity bill November 2026.pdf'],
  ['what is my social security number', 'none', undefined, undefined],
  ['the lease', 'none', undefined, undefined],
])('%s', async (question, kind, value, name) => {
  const answer = await chat().ask(question);
  expect([answer.kind, answer.value, answer.rows[0]?.name]).toEqual([kind, value, name]);
});

test('a conversation knows what "it" is, and others don’t', async () => {
  const me = chat();
  await me.ask('what is my passport number', 'a');
  expect(await me.ask('and when does it expire', 'a')).toMatchObject({ value: '2 May 2031', noSend: true });
  // Session b has no remembered document for "it" to point to, so the passport of session a must
  // not settle the question.
  expect((await me.ask('and when does it expire', 'b')).kind).not.toBe('value');
  expect(me.asked).toHaveLength(3);
});

test('while files are still read, an answer says so, and one that is held is forgotten', async () => {
  const [held, note] = [chat('held'), chat('note')];
  expect((await held.ask('my IBAN')).reading).toEqual({ left: 3, held: true });
  expect((await note.ask('my IBAN')).reading).toEqual({ left: 3 });
  // Both chats got a value, but the held one removed its entry again after answering.
  expect([held.memory.size, note.memory.size]).toEqual([0, 1]);
  // An answer of kind none still reports the files left, but is never marked as held.
  expect((await held.ask('the lease')).reading).toEqual({ left: 3 });
});
