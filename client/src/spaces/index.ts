export {
  type Organization,
  organizationLandingSpaceId,
  organizationOfSpace,
} from './landingSpace';
