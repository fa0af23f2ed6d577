/*
 * Answers vault and payment wallet requests from the world in the request context. For the vault,
 * the scope of the input and the space of the request select the settings whose vault is used. The
 * wallet belongs to the world as a whole, so no scope is involved.
 */
import { ORPCError } from '@orpc/server';
import { IDENTITY_CONFIRMATION_REQUIRED } from '@wemblix/schema/account';
import { isConfirmed } from './accounts';
import { done, signedIn } from './context';

const { paymentWallet, vault } = signedIn;

export const vaultProcedures = {
  vault: {
    list: vault.list.handler(({ context: { world, spaceId }, input }) =>
      world.settings.of(input?.scope, spaceId).vault.list(),
    ),
    put: vault.put.handler(({ context: { world, spaceId }, input }) =>
      world.settings.of(input.scope, spaceId).vault.put(input),
    ),
    reveal: vault.reveal.handler(({ context: { account, world, spaceId }, input }) => {
      // Comes before the lookup, so an unconfirmed account gets the 403 even for a name that
      // doesn't exist.
      if (!isConfirmed(account))
        throw new ORPCError(IDENTITY_CONFIRMATION_REQUIRED, {
          status: 403,
          message: 'Confirm your identity',
        });
      return world.settings.of(input.scope, spaceId).vault.reveal(input.name);
    }),
    remove: vault.remove.handler(({ context: { world, spaceId }, input }) => {
      // Deleting an unknown name changes nothing and still answers `done`, so a repeated removal
      // succeeds.
      world.settings.of(input.scope, spaceId).vault.items.delete(input.name);
      return done;
    }),
  },

  paymentWallet: {
    status: paymentWallet.status.handler(({ context: { world } }) => world.wallet.status()),
    connect: paymentWallet.connect.handler(({ context: { world, headers } }) =>
      world.wallet.connect(`http://${headers.host}`),
    ),
    disconnect: paymentWallet.disconnect.handler(({ context: { world } }) =>
      world.wallet.disconnect(),
    ),
  },
};
