import {
  ArtifactSchema,
  BotSchema,
  BotSectionSchema,
  GroupSchema,
  MeSchema,
  ProductEventSchema,
  RoutineSchema,
  RunSchema,
  SpaceSchema,
  ThreadMessageSchema,
  ThreadSnapshotSchema,
  TicketSchema,
  validated,
} from '@wemblix/schema';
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
