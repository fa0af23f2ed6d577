import { eventIterator, oc } from '@orpc/contract';
import * as v from 'valibot';
import { ChatAlertSchema, IncomingBotCallSchema } from '../bots/bot';
import { rules, text, Uuid } from '../shared/fields';
import { ok } from './replies';

const PushToken = v.pipe(text(8, 512), v.regex(/^\S*$/));

const AlertEvent = v.object({
  type: v.picklist(['alert', 'heartbeat']),
  alert: v.optional(ChatAlertSchema),
});

const IncomingCallsEvent = v.object({
  type: v.picklist(['incoming.calls', 'heartbeat']),
  payload: v.optional(v.object({ calls: v.array(IncomingBotCallSchema) })),
});

const RegisterCallPushInput = v.pipe(
  v.object({
    deviceId: Uuid,
    platform: v.picklist(['ios', 'android']),
    expoToken: v.optional(PushToken),
    /** Only iOS has pushes for calls alone. */
    voipToken: v.optional(v.pipe(v.string(), v.regex(/^[\da-f]{64,200}$/i))),
  }),
  rules(({ platform, expoToken, voipToken }, refuse) => {
    if (expoToken === undefined && (platform !== 'ios' || voipToken === undefined))
      refuse('Invalid value');
  }),
);

/** Live alerts and calls, and pushes to the device. @internal */
export const notifications = {
  subscribe: oc.output(eventIterator(AlertEvent)),
  subscribeCalls: oc.output(eventIterator(IncomingCallsEvent)),
  declineIncomingCall: oc.input(v.object({ callId: Uuid })).output(ok),
  registerCallPush: oc.input(RegisterCallPushInput).output(ok),
  registerPush: oc
    .input(
      v.object({
        token: PushToken,
        /** The device can show the sender's picture. */
        presentation: v.optional(v.literal('android_sender')),
      }),
    )
    .output(ok),
  unregisterPush: oc.output(ok),
};
