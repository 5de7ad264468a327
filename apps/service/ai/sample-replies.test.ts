/*
 * Asks sampleReply for new files of two formats and checks the name and the markup of the page
 * that comes back.
 */
import { expect, test } from 'vitest';
import { sampleReply } from './sample-replies.ts';

test('who asks for a form gets one with fields, under the name that they gave it', () => {
  const content = 'Sign-up form for the rowing course\n\nFormat: form';
  // The title is made from originalPrompt, which goes before the message, so the format line never
  // gets into it.
  const { page } = sampleReply({
    callId: 'chat.file-create',
    messages: [{ role: 'user', content }],
    context: { originalPrompt: 'Sign-up form for the rowing course' },
  } as Parameters<typeof sampleReply>[0]);
  expect(page).toMatch(/<form[\s\S]*<input[\s\S]*<\/form>/);
  expect(page).toContain('<title>Sign-up form for the rowing course</title>');
});

test('a presentation has the name that was asked for on its first slide, and its own words on the others', () => {
  const { page } = sampleReply({
    callId: 'chat.file-create',
    messages: [{ role: 'user', content: 'A talk\n\nFormat: presentation' }],
    context: { originalPrompt: 'A talk' },
  } as Parameters<typeof sampleReply>[0]);
  const titles = [...page!.matchAll(/<h1[^>]*>([^<]*)/g)].map(([, words]) => words);
  // Only the first h1 is renamed, because the pattern in samplePage has no global flag. The length
  // check keeps the test from passing on a deck with a single title.
  expect([titles[0], titles.slice(1).includes('A talk'), titles.length > 1]).toEqual(['A talk', false, true]);
});
