/*
 * Adds the same entry under both answers of the mocked `isPrivateAi`: the log on this computer
 * gains it either way, while `ask` is called only for false.
 */
import { expect, test, vi } from 'vitest';
import { isPrivateAi } from '../../core/private-mode/private-ai.ts';
import { ask } from '../../core/service/ask.ts';
import { addAILogEntry, aiActivityLog } from './activity-log.ts';

vi.mock('../../core/private-mode/private-ai.ts', () => ({ isPrivateAi: vi.fn() }));
vi.mock('../../core/service/ask.ts', () => ({ ask: vi.fn(async () => {}) }));

test.each([false, true])(
  'whoever keeps their AI on this computer (%s) tells no service what they ask',
  (isKept) => {
    vi.mocked(isPrivateAi).mockReturnValue(isKept);
    // Forgets the calls of the case before but keeps the mock's promise, on which `addAILogEntry`
    // calls `catch`.
    vi.mocked(ask).mockClear();
    addAILogEntry({ type: 'user', source: 'panel', content: 'My diagnosis in plain words' });
    expect(aiActivityLog.get().get('')?.at(-1)?.content).toBe('My diagnosis in plain words');
    expect(ask).toHaveBeenCalledTimes(isKept ? 0 : 1);
  },
);
