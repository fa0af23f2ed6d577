/*
 * Declares the oRPC contract for a bot's computer: each entry pairs valibot schemas for request
 * and reply, and holds no behaviour. Most calls name the computer through `botId`, while `updates`
 * takes no input and `releaseInterrupted` and `dismissUpdate` go by an `id`. Plain `v.object`
 * inputs drop unknown keys during parsing, but `takeover` refuses them.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import { ComputerCommandSchema } from '../computer/computerCommands';
import {
  ComputerReleaseReasonSchema,
  ComputerStatusSchema,
  ComputerUpdateSchema,
} from '../computer/computerStatus';
import { Id, number, text } from '../shared/fields';
import { botInput, idInput, ok } from './replies';

/**
 * Both members are strict so that a partial set of expected ids matches neither. With plain
 * objects, `{ botId, expectedRunId }` would match the first member, lose `expectedRunId` and pass
 * as an unconditional takeover.
 */
const TakeoverInput = v.union([
  v.strictObject({ botId: Id }),
  // For taking over after a failed login, as returned in `nextAction`.
  v.strictObject({ botId: Id, expectedComputerId: Id, expectedRunId: Id, recoveryId: Id }),
]);

/**
 * `downloadFile` uses this as it is, and `uploadFile` spreads its entries to add the content, so
 * both need a path that is not empty. `readFile` declares its own input, which accepts any string.
 */
const fileInput = v.object({ botId: Id, path: text(1) });
/**
 * The `url` key must be present but may be null, so callers of `terminalUrl` and `screenUrl` have
 * to handle a reply without an address.
 */
const address = v.object({ url: v.nullable(v.string()) });

/** @internal */
export const computer = {
  status: oc.input(botInput).output(ComputerStatusSchema),
  boot: oc.input(botInput).output(ComputerStatusSchema),
  stop: oc.input(botInput).output(ComputerStatusSchema),
  recover: oc.input(botInput).output(ComputerUpdateSchema),
  reset: oc.input(botInput).output(ComputerStatusSchema),
  update: oc.input(botInput).output(ComputerUpdateSchema),
  updates: oc.output(v.array(ComputerUpdateSchema)),
  /** Cancels an interrupted update. The caller confirms that its workers have stopped. */
  releaseInterrupted: oc.input(v.object({ id: Id, workersStopped: v.literal(true) })).output(ok),
  dismissUpdate: oc.input(idInput).output(ok),
  dismissDiskWarning: oc.input(botInput).output(ok),
  takeover: oc.input(TakeoverInput).output(v.object({ leaseId: Id, expiresAt: v.string() })),
  release: oc
    .input(v.object({ botId: Id, reason: v.optional(ComputerReleaseReasonSchema) }))
    .output(ok),
  input: oc
    .input(
      v.object({
        botId: Id,
        kind: v.picklist(['key', 'pointer', 'clipboard', 'scroll']),
        payload: v.record(v.string(), v.unknown()),
      }),
    )
    .output(ok),
  files: oc
    .input(v.object({ botId: Id, path: v.optional(v.string(), '/') }))
    .output(
      v.array(v.object({ path: v.string(), kind: v.picklist(['file', 'dir']), size: number })),
    ),
  readFile: oc
    .input(v.object({ botId: Id, path: v.string() }))
    .output(v.object({ path: v.string(), content: v.string() })),
  downloadFile: oc
    .input(fileInput)
    .output(v.object({ path: v.string(), contentBase64: v.string() })),
  uploadFile: oc.input(v.object({ ...fileInput.entries, contentBase64: v.string() })).output(ok),
  terminalUrl: oc.input(botInput).output(address),
  commands: oc
    .input(botInput)
    .output(v.array(v.object({ ...ComputerCommandSchema.entries, createdAt: v.string() }))),
  screenUrl: oc.input(botInput).output(address),
  /** Extends the user's control. */
  heartbeat: oc.input(botInput).output(ok),
};
