/*
 * Runs the sample builders with as few overrides as possible and passes each result to `validated`
 * with its schema, so that the defaults themselves are tested. There is no `expect`: the test can
 * fail only through an exception from one of the calls. A new builder needs its own line here.
 */
import { MeSchema } from '@wemblix/schema/account';
import { ArtifactSchema } from '@wemblix/schema/artifacts';
import { BotSchema, GroupSchema } from '@wemblix/schema/bots';
import { ComputerStatusSchema } from '@wemblix/schema/computer';
import {
  CapabilityInstallSchema,
  ConnectionCatalogItemSchema,
  ConnectionSchema,
  McpServerSchema,
  PluginMarketplaceEntrySchema,
  PluginPreviewSchema,
} from '@wemblix/schema/integrations';
import { RoutineSchema, RunSchema } from '@wemblix/schema/routines';
import { validated } from '@wemblix/schema/shared';
import { BotSectionSchema, SpaceSchema, TicketSchema } from '@wemblix/schema/spaces';
import {
  ProductEventSchema,
  ThreadMessageSchema,
  ThreadSnapshotSchema,
} from '@wemblix/schema/thread';
import {
  aBot,
  aComputer,
  aGroup,
  aMe,
  aMessage,
  anApp,
  anAppAccount,
  anArtifact,
  anEvent,
  anInstall,
  anMcpServer,
  aPlugin,
  aPluginPreview,
  aRoutine,
  aRun,
  aSection,
  aSpace,
  aThread,
  aTicket,
} from '.';

test('sample records match their schemas', () => {
  validated(MeSchema, aMe());
  validated(BotSchema, aBot());
  // Covers `aMember` too, which builds the default members of the group.
  validated(GroupSchema, aGroup());
  validated(ComputerStatusSchema, aComputer());
  validated(SpaceSchema, aSpace());
  validated(ThreadMessageSchema, aMessage());
  validated(RunSchema, aRun());
  // A thread has no messages by default, so one is passed to have a nested message in the
  // snapshot.
  validated(ThreadSnapshotSchema, aThread({ messages: [aMessage()] }));
  validated(BotSectionSchema, aSection());
  validated(RoutineSchema, aRoutine());
  validated(TicketSchema, aTicket());
  validated(ConnectionCatalogItemSchema, anApp());
  validated(ConnectionSchema, anAppAccount());
  validated(PluginMarketplaceEntrySchema, aPlugin());
  validated(PluginPreviewSchema, aPluginPreview());
  validated(CapabilityInstallSchema, anInstall());
  validated(McpServerSchema, anMcpServer());
  validated(ArtifactSchema, anArtifact());
  // `type` is required, as `anEvent` has no default for it.
  validated(ProductEventSchema, anEvent({ type: 'thread.meta' }));
});
