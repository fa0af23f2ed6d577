import { MeSchema } from '@wemblix/schema/account';
import { ArtifactSchema } from '@wemblix/schema/artifacts';
import { BotSchema, GroupSchema } from '@wemblix/schema/bots';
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
  aGroup,
  aMe,
  aMessage,
  anArtifact,
  anEvent,
  aRoutine,
  aRun,
  aSection,
  aSpace,
  aThread,
  aTicket,
} from '.';

test('every sample record is valid', () => {
  validated(MeSchema, aMe());
  validated(BotSchema, aBot());
  validated(GroupSchema, aGroup());
  validated(SpaceSchema, aSpace());
  validated(ThreadMessageSchema, aMessage());
  validated(RunSchema, aRun());
  validated(ThreadSnapshotSchema, aThread({ messages: [aMessage()] }));
  validated(BotSectionSchema, aSection());
  validated(RoutineSchema, aRoutine());
  validated(TicketSchema, aTicket());
  validated(ArtifactSchema, anArtifact());
  validated(ProductEventSchema, anEvent({ type: 'thread.meta' }));
});
