// Begins the teammate's demo anew: what the last one has left is gone before any of its screens reads it. After a reload, only
// the shared folders are still there.
import { forgetDemo } from './forget-demo.ts';

export async function startDemo(): Promise<void> {
  const [visit] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  await forgetDemo({ keepsFolders: visit?.type === 'reload' });
  const { showDemo } = await import('./demo-screen.tsx');
  await showDemo();
}
