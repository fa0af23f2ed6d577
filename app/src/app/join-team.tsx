export { JoinTeam as default } from '../spaces/joinTeamScreen';
