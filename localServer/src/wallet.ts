/*
 * Tracks the payment wallet of a world as a single status that moves from disconnected to
 * connecting to connected. `connect` opens a page and returns its address with a code, and the
 * callback of that page completes the connection.
 */
import type { PaymentWalletStatus } from '@wemblix/schema/vault';
import { openAllowPage } from './allowPages';

export const WALLET_PROVIDER = { id: 'purse', name: 'Purse' };

const CODE_LIFETIME_MS = 15 * 60_000;

/** The payment wallet of an account. */
export function createWallet() {
  let status: PaymentWalletStatus = { status: 'disconnected' };
  return {
    status: () => status,
    /** `address` is the address of this server. */
    connect(address: string) {
      const userCode = 'PURS-4821';
      const question = `Your code is ${userCode}. May your bots pay from your ${WALLET_PROVIDER.name}?`;
      const path = openAllowPage(question, () => {
        // The connection was canceled or restarted in the meantime.
        if (status !== connecting) return;
        status = { status: 'connected', connectedAt: new Date().toISOString() };
      });
      // Each attempt creates its own object, and the callback above compares by identity. After a
      // second `connect` or a `disconnect`, the page of the first attempt therefore changes
      // nothing.
      const connecting: PaymentWalletStatus = {
        status: 'connecting',
        verificationUrl: address + path,
        userCode,
        expiresAt: new Date(Date.now() + CODE_LIFETIME_MS).toISOString(),
      };
      status = connecting;
      return status;
    },
    disconnect() {
      status = { status: 'disconnected' };
      return status;
    },
  };
}
