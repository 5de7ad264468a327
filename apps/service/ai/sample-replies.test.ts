import { expect, test } from 'vitest';
import { sampleReply } from './sample-replies.ts';

test('who asks for a form gets one with fields, under the name that they gave it', () => {
  const content = 'Sign-up form for the rowing course\n\nFormat: form';
  const { page } = sampleReply({
    callId: 'chat.file-create',
    messages: [{ role: 'user', content }],
    context: { originalPrompt: 'Sign-up form for the rowing course' },
  } as Parameters<typeof sampleReply>[0]);
  expect(page).toMatch(/<form[\s\S]*<input[\s\S]*<\/form>/);
  expect(page).toContain('<title>Sign-up form for the rowing course</title>');
});
