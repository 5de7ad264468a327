// What plays beside the sign-up form. It begins once the form has arrived.
import type { ReactNode } from 'react';
import { useArriving } from '../../accounts/frame/step-entrance.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';

const SignupShowcase = lazyNamed(() => import('../../marketing/sign-up/signup-showcase.tsx'), 'default');

export function SignUpPicture(): ReactNode {
  return useArriving() ? null : <SignupShowcase />;
}
