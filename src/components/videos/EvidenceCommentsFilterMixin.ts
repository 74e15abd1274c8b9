import { defineComponent } from 'vue'
import {
  isOwnComment,
  mayComment,
  shownKind,
  usesColors,
  visibleComments,
  type CommentKind,
  type EvidenceComment,
  type Viewer,
} from '@/domain/evidenceComments'
import { stopText, type GrowthStage } from '@/domain/processes'
import { mapGetters } from '@/store/map'

/** What the user sees of the comments on filmed lessons, in which colours, and whether they can write some now. */
export default defineComponent({
  computed: {
    ...mapGetters(['getGrowthProcess', 'getGrowthStages', 'getUser']),
    evidenceStage(): GrowthStage | undefined {
      return this.getGrowthStages.find(({ type }) => type === 'evidences')
    },
    viewer(): Viewer {
      return { id: this.getUser.id, role: this.getGrowthProcess.meta.userRole }
    },
    hasCommentColors(): boolean {
      return usesColors(this.evidenceStage, this.viewer.role)
    },
    /** Of the marks in a player. */
    markClasses(): string[] {
      return this.hasCommentColors ? [] : ['teacher']
    },
    mayComment(): boolean {
      return !stopText(this.getGrowthProcess.attributes.status) && mayComment(this.evidenceStage, this.viewer)
    },
  },
  methods: {
    filterComments(comments: readonly EvidenceComment[]): EvidenceComment[] {
      return visibleComments(comments, this.viewer, this.getGrowthStages)
    },
    shownKind(kind: CommentKind): CommentKind {
      return shownKind(kind, this.hasCommentColors)
    },
    mayChange(comment: EvidenceComment): boolean {
      return this.mayComment && isOwnComment(comment, this.viewer)
    },
  },
})
