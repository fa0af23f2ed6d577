export { AiDataSharingScreen as default } from '../../account/aiDataSharingScreen';
