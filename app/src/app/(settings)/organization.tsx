export { OrganizationSettings as default } from '../../spaces/organizationSettingsScreen';
