/*
 * Declares two live event streams and the calls that register a device for push messages or
 * decline a call.
 */
import { eventIterator, oc } from '@orpc/contract';
import * as v from 'valibot';
import { ChatAlertSchema, IncomingBotCallSchema } from '../bots/bot';
import { rules, text, Uuid } from '../shared/fields';
import { ok } from './replies';

/**
 * The pattern excludes whitespace anywhere in the token; the length is limited separately.
 */
const PushToken = v.pipe(text(8, 512), v.regex(/^\S*$/));

/**
 * The schema does not tie `alert` to `type`, so readers must check that it is present.
 */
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
    /** Push token for calls, which only iOS has. */
    voipToken: v.optional(v.pipe(v.string(), v.regex(/^[\da-f]{64,200}$/i))),
  }),
  rules(({ platform, expoToken, voipToken }, refuse) => {
    // An Expo token is enough on both platforms, and a `voipToken` alone is enough only on iOS.
    // Android with just a `voipToken` is therefore refused, even if that token is well formed.
    if (expoToken === undefined && (platform !== 'ios' || voipToken === undefined))
      refuse('Invalid value');
  }),
);

/** Live notifications and calls, and the registration for push notifications. @internal */
export const notifications = {
  subscribe: oc.output(eventIterator(AlertEvent)),
  subscribeCalls: oc.output(eventIterator(IncomingCallsEvent)),
  declineIncomingCall: oc.input(v.object({ callId: Uuid })).output(ok),
  registerCallPush: oc.input(RegisterCallPushInput).output(ok),
  registerPush: oc
    .input(
      v.object({
        token: PushToken,
        /** The device displays the avatar of the sender. */
        presentation: v.optional(v.literal('android_sender')),
      }),
    )
    .output(ok),
  unregisterPush: oc.output(ok),
};
