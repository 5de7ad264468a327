// For tests that save hundreds of times. While others keep the disk busy, each flush takes it a tenth of a second. To be loaded before
// whatever writes: `await vi.hoisted(() => import('…/test-quick-disk.ts'))`.
import fs from 'node:fs';
import { vi } from 'vitest';

vi.spyOn(fs, 'fsync').mockImplementation((_file, done) => void setTimeout(done, 0, null));
