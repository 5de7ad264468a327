// How people sign in, and get an account of their own. Each is asked by `postSignIn` (app/accounts/codes), with the token
// of the guest who asks, if there is one: what they made comes along.

export interface PasswordRoutes {
  'POST /auth/login': { body: { email: string; password: string }; answer: NewSession };
  /** Says the same whether or not there is such an account, as does the next one. */
  'POST /auth/resend-verification-public': { body: { email: string; locale: string }; answer: unknown };
  'POST /auth/forgot-password': { body: { email: string; locale: string }; answer: unknown };
  'POST /auth/reset-password': {
    /** The token is in the link of the mail, the code in its text. */
    body: { token?: string; email: string; code: string; newPassword: string };
    answer: { success: boolean };
  };
}

export interface NewcomerRoutes {
  /** Without a password, the address is confirmed by a code and signs in by codes. */
  'POST /auth/signup': {
    body: { email: string; password?: string; locale: string; acceptedTerms: true };
    answer: NewSession;
  };
}

/** Codes by email. */
export interface CodeRoutes {
  /** `token` stands for the new account, so that any browser can confirm it. */
  'POST /auth/verify-email-confirm': {
    body: { token: string; code: string };
    answer: { verified: boolean; recentToken?: string };
  };
  'POST /auth/resend-verification': { body: { locale: string }; answer: { emailVerifyToken: string } };
  /** Of an account that isn't confirmed yet. */
  'POST /auth/change-pending-email': {
    body: { email: string; locale: string };
    answer: { email: string; emailVerifyToken: string };
  };
  'POST /auth/email-code/start': {
    body: { email: string; locale: string; reason?: string };
    answer: { noAccount: boolean };
  };
  'POST /auth/email-code/verify': { body: { email: string; code: string }; answer: NewSession };
}

/** Codes by text message. */
export interface PhoneRoutes {
  'POST /auth/phone/start': {
    body: { phone: string; country: string; locale: string };
    /** The number as later requests name it. */
    answer: { phone: string };
  };
  'POST /auth/phone/verify': { body: { phone: string; country: string; code: string }; answer: NewSession };
}

/** Accounts elsewhere. */
export interface ProviderRoutes {
  'POST /auth/oauth/redeem': { body: { code: string; attempt: string }; answer: NewSession };
}

/** The provider's own small window, in which one press is enough. */
export interface OneTapRoutes {
  'POST /auth/oauth/google/one-tap': { body: { credential: string }; answer: NewSession };
}

/** From another app's browser into the person's own. */
export interface HandoffRoutes {
  'POST /auth/handoff/redeem': {
    /** `isOwn`: the person says that they are the guest. */
    body: { code: string; isOwn?: boolean };
    /** `asks`: nothing has come along yet, as somebody of this name is signed in here. */
    answer: NewSession | { asks: true; name: string };
  };
}

export interface SignInRoutes
  extends CodeRoutes,
    HandoffRoutes,
    NewcomerRoutes,
    OneTapRoutes,
    PasswordRoutes,
    PhoneRoutes,
    ProviderRoutes {}

/** With it come facts about what has happened, such as `isNewUser`. */
export interface NewSession {
  token: string;
  user: { id: string };
}
