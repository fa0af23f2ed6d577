export {
  deduplicatePendingQuestions,
  filterLeaderDuplicateQuestions,
  findAllSyncDuplicateQuestions,
  findCrossBotSyncDuplicates,
  findLeaderOverlapWithSpecialists,
  findSameBotDuplicateQuestion,
  leaderQuestionOverlapsSpecialist,
  normalizeTopicKey,
  type PendingQuestion,
  sameBotQuestionOverlaps,
} from './duplicateQuestions';
export { finiteObjectiveResume } from './objectiveResume';
export { userRunError } from './serverErrors';
