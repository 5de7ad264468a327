// What people change of their own account in the teammate's settings: the number by which others find them.

export interface OwnAccountRoutes {
  'GET /teammate/account/phone': { answer: OwnPhone };
  /** Sends a code to the number. */
  'POST /teammate/account/phone/start': {
    body: { phone: string; country: string; locale: string };
    answer: { success: true };
  };
  /** With that code the number is the account's. */
  'POST /teammate/account/phone/verify': {
    body: { phone: string; country: string; code: string };
    answer: OwnPhone;
  };
  'DELETE /teammate/account/phone': { answer: OwnPhone };
}

export interface OwnPhone {
  /** In its international form; null without one. */
  phone: string | null;
}
