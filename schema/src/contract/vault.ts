import { oc } from '@orpc/contract';
import * as v from 'valibot';
import { AgentSecretInputSchema, AgentSecretSchema } from '../bots/bot';
import { settingsScopeInput } from '../shared/baseTypes';
import { Id } from '../shared/fields';
import { PaymentWalletStatusSchema } from '../vault/paymentWallet';
import { BotSecretPutInput } from '../vault/secretDestination';
import { StoredBotSecretName } from '../vault/secretNames';
import {
  BotSecretMetadata,
  VaultPutInput,
  VaultRevealed,
  VaultRevealInput,
  VaultSshKey,
  VaultSshKeyInput,
} from '../vault/vaultItems';
import { botInput, idInput, ok, scope } from './replies';

/** The wallet for payments of bots. @internal */
export const paymentWallet = {
  status: oc.output(PaymentWalletStatusSchema),
  connect: oc.output(PaymentWalletStatusSchema),
  disconnect: oc.output(PaymentWalletStatusSchema),
};

/** @internal */
export const agentSecrets = {
  list: oc.output(v.array(AgentSecretSchema)),
  put: oc.input(AgentSecretInputSchema).output(AgentSecretSchema),
  remove: oc.input(idInput).output(ok),
};

/** Secrets of the account or of a space. Only `reveal` returns values. @internal */
export const vault = {
  list: oc.input(v.optional(settingsScopeInput)).output(v.array(BotSecretMetadata)),
  put: oc.input(VaultPutInput).output(BotSecretMetadata),
  generateSshKey: oc.input(VaultSshKeyInput).output(VaultSshKey),
  reveal: oc.input(VaultRevealInput).output(VaultRevealed),
  remove: oc.input(v.object({ scope, name: StoredBotSecretName })).output(ok),
};

/** @internal */
export const botSecrets = {
  list: oc.input(botInput).output(v.array(BotSecretMetadata)),
  put: oc.input(BotSecretPutInput).output(BotSecretMetadata),
  remove: oc.input(v.object({ botId: Id, name: StoredBotSecretName })).output(ok),
};
